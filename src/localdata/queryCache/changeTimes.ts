import { onSessionEnd } from '@/core/session/sessionEnd'
import { userStore } from '@/core/session/userStore'
import { getDataOwner } from '../currentUser'

/**
 * When the records of each namespace were last changed in this browser, in any tab. Cached copies from before that time
 * are stale. Marking every copy instead would mean reading them all.
 */
type Times = Partial<Record<string, number>>

/** The times noted by this tab, by storage key (one for each user), in case the browser refuses to store them. */
const noted = new Map<string, Times>()
onSessionEnd('traces', () => noted.clear())

const storeKey = (): string => `records-changed:${getDataOwner()}`

function parseTimes(text: string | null): Times {
  try {
    return (JSON.parse(text ?? '{}') as Times | null) ?? {}
  } catch {
    return {}
  }
}

const readStored = (): Times => parseTimes(userStore.read(storeKey()))

export function noteChange(namespace: string): void {
  const change = { [namespace]: Date.now() }
  noted.set(storeKey(), { ...noted.get(storeKey()), ...change })
  userStore.write(storeKey(), JSON.stringify({ ...readStored(), ...change }))
}

/** Without a namespace, changes of any records count. */
export function hasChangedSince(savedAt: number, namespace?: string): boolean {
  const known = [noted.get(storeKey()) ?? {}, readStored()]
  const times = known.flatMap((each) => (namespace === undefined ? Object.values(each) : each[namespace]))
  // A time in the future was noted while the device's clock was wrong, so it is ignored.
  return times.some((time) => time !== undefined && time >= savedAt && time <= Date.now())
}

/** The namespaces that another tab has just changed, according to a storage event. */
export function changedElsewhere({ key, oldValue, newValue }: StorageEvent): string[] {
  if (key !== storeKey()) return []
  const before = parseTimes(oldValue)
  return Object.entries(parseTimes(newValue)).flatMap(([namespace, time]) =>
    time === before[namespace] ? [] : [namespace],
  )
}

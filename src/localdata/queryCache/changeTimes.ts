import { onSessionEnd } from '@/core/session/sessionEnd'
import { userStore } from '@/core/session/userStore'
import { getDataOwner } from '../currentUser'

/**
 * When the records of a namespace were last changed here, in whichever tab. Copies saved before have aged. To mark each
 * copy by itself would mean reading them all.
 */
type Times = Partial<Record<string, number>>

/** What this tab has noted, by user: the browser may refuse to store it. */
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

export function hasChangedSince(namespace: string, savedAt: number): boolean {
  const times = [noted.get(storeKey())?.[namespace], readStored()[namespace]]
  // A time to come is from a clock that was wrong since.
  return times.some((time) => time !== undefined && time >= savedAt && time <= Date.now())
}

/** The namespaces of which another tab has just noted a change. */
export function changedElsewhere({ key, oldValue, newValue }: StorageEvent): string[] {
  if (key !== storeKey()) return []
  const before = parseTimes(oldValue)
  return Object.entries(parseTimes(newValue)).flatMap(([namespace, time]) =>
    time === before[namespace] ? [] : [namespace],
  )
}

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

function readStored(): Times {
  try {
    return (JSON.parse(userStore.read(storeKey()) ?? '{}') as Times | null) ?? {}
  } catch {
    return {}
  }
}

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

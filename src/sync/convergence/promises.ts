import type { Kind } from './recordKinds'
import type { SimulatedDevice } from './SimulatedTab'

/** One value that a field was given. Until its end, and when no answer confirmed it, it may or may not have won. */
interface Version {
  value: string | null
  device: SimulatedDevice
  startedAt: number
  endedAt: number
  isConfirmed: boolean
}

/** What the user was told of one record. */
export interface Promised {
  kind: Kind
  /** Begins every version of its first field. */
  mark: string
  device: SimulatedDevice
  fields: Record<string, Version[]>
  deletion: 'none' | 'unconfirmed' | 'confirmed'
  /** Where the user was told that it is deleted. */
  deletedOn: Set<SimulatedDevice>
}

let time = 0
const clock = (): number => (time += 1)

/** Notes what is being written, and at its end whether the user was told that it is. */
export async function promiseVersion(
  versions: Version[],
  value: string | null,
  device: SimulatedDevice,
  write: () => Promise<boolean>,
): Promise<void> {
  const version: Version = { value, device, startedAt: clock(), endedAt: Infinity, isConfirmed: false }
  versions.push(version)
  try {
    version.isConfirmed = await write()
  } finally {
    version.endedAt = clock()
  }
}

export const firstVersion = (value: string | null, device: SimulatedDevice): Version[] => [
  { value, device, startedAt: clock(), endedAt: clock(), isConfirmed: true },
]

/**
 * The values that a device may show of a field: none that it has replaced itself by a later, confirmed one. Another
 * device's may still be on their way.
 */
export const possibleHere = (versions: readonly Version[], device: SimulatedDevice): (string | null)[] =>
  versions.filter((version) => version.device !== device || !isReplaced(version, versions)).map(({ value }) => value)

/** The values with which a field may end, when all have heard of each other. Of two devices either may be the last. */
export function possibleAtEnd(versions: readonly Version[]): (string | null)[] {
  const isEdited = versions.some((version, at) => at > 0 && version.isConfirmed)
  const last = versions.filter((version, at) => !(isEdited && at === 0) && !isReplaced(version, versions))
  return last.map(({ value }) => value)
}

const isReplaced = ({ device, endedAt }: Version, versions: readonly Version[]): boolean =>
  versions.some((later) => later.isConfirmed && later.startedAt > endedAt && later.device === device)

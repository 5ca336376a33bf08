import type { Kind } from './recordKinds'
import type { SimulatedDevice } from './SimulatedTab'

/** One value that was written to a field. If the write wasn't confirmed, it may have had no effect. */
interface Version {
  value: string | null
  device: SimulatedDevice
  startedAt: number
  endedAt: number
  isConfirmed: boolean
}

/** What the app has confirmed to the user about one record. */
export interface Promised {
  kind: Kind
  /** A text that identifies the record. Every value of the record's first field begins with it. */
  mark: string
  device: SimulatedDevice
  fields: Record<string, Version[]>
  deletion: 'none' | 'unconfirmed' | 'confirmed'
  /** The devices that have confirmed the deletion to the user. */
  deletedOn: Set<SimulatedDevice>
}

let time = 0
const clock = (): number => (time += 1)

/** Adds a version before `write` starts, then notes whether the write was confirmed to the user. */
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
 * The values that a device may show for a field. A value that was replaced on this device must not appear there again.
 * Values of other devices may arrive at any time.
 */
export const possibleHere = (versions: readonly Version[], device: SimulatedDevice): (string | null)[] =>
  versions.filter((version) => version.device !== device || !isReplaced(version, versions)).map(({ value }) => value)

/** The values that a field may have when all devices are in sync. If two devices have changed it, either may win. */
export function possibleAtEnd(versions: readonly Version[]): (string | null)[] {
  const isEdited = versions.some((version, at) => at > 0 && version.isConfirmed)
  const last = versions.filter((version, at) => !(isEdited && at === 0) && !isReplaced(version, versions))
  return last.map(({ value }) => value)
}

const isReplaced = ({ device, endedAt }: Version, versions: readonly Version[]): boolean =>
  versions.some((later) => later.isConfirmed && later.startedAt > endedAt && later.device === device)

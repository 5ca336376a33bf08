import { SyncStatus, type SyncFields } from '../db'

/** A record from the server in the shape of a row; how it stands with the server is noted on import. */
export type ServerRow<Row extends SyncFields> = Omit<
  Row,
  'serverId' | 'syncStatus' | 'version' | 'serverTime' | 'held' | 'storedAt'
>

/** The fields of a record whose change still waits for the server. */
export type WaitingFields = 'all' | ReadonlySet<string>

/** One that the row lacks is named too: the row that takes them over may still have it. */
export const pickFields = <Row extends object, Name extends string>(row: Row, names: Iterable<Name>) =>
  Object.fromEntries([...names].map((name) => [name, row[name as unknown as keyof Row]])) as Pick<Row, Name & keyof Row>

interface Known<Row> {
  /** The row that stands here already; it keeps its own id. */
  old?: Row
  waiting?: WaitingFields
  /** When the server's record was last changed; absent for records that don't say so. */
  serverTime?: number
}

/**
 * Takes over what the server says of a record, but for the fields whose change still waits here. What it says of those
 * is kept aside: another device may have changed them later than the answer to our own change. Gives back the old row
 * when there is nothing new.
 */
export function mergeServerRow<Row extends SyncFields>(
  said: ServerRow<Row>,
  { old, waiting, serverTime }: Known<Row>,
): Row {
  const stamps = { serverId: said.id, serverTime, storedAt: Date.now() }
  if (!old) return { ...said, ...stamps, syncStatus: SyncStatus.SYNCED, version: 1 } as unknown as Row
  // An edit that was given up and discarded: the same version of the server counts again.
  const isUndone = !waiting && old.syncStatus !== SyncStatus.SYNCED
  // Copied by a release that didn't know all of its fields yet.
  const isPartial = Object.entries(said).some(([name, value]) => value !== undefined && !(name in old))
  const isNews =
    serverTime === undefined ||
    old.serverTime === undefined ||
    serverTime > old.serverTime ||
    (serverTime === old.serverTime && (isUndone || isPartial))
  if (!isNews && !isUndone && old.serverId === said.id) return old
  const names = waiting === 'all' ? Object.keys(said) : (waiting ?? [])
  const server = isNews ? said : (old.held ?? {})
  return {
    ...old,
    ...server,
    ...pickFields(old, names),
    ...stamps,
    id: old.id,
    serverTime: isNews ? serverTime : old.serverTime,
    syncStatus: waiting ? SyncStatus.PENDING : SyncStatus.SYNCED,
    held: waiting && pickFields(server, names),
  }
}

import { SyncStatus, type SyncFields } from '../db'

/** A record from the server in the form of a local row. Its sync state is added during the import. */
export type ServerRow<Row extends SyncFields> = Omit<
  Row,
  'serverId' | 'syncStatus' | 'version' | 'serverTime' | 'held' | 'storedAt'
>

/** The fields of a record that have unsent changes. */
export type WaitingFields = 'all' | ReadonlySet<string>

/**
 * Copies these fields. A field that the row lacks becomes undefined, so that it also overwrites the old value in
 * another row.
 */
export const pickFields = <Row extends object, Name extends string>(row: Row, names: Iterable<Name>) =>
  Object.fromEntries([...names].map((name) => [name, row[name as unknown as keyof Row]])) as Pick<Row, Name & keyof Row>

interface Known<Row> {
  /** The existing row of this record. It keeps its id. */
  old?: Row
  waiting?: WaitingFields
  /** When the record was last changed on the server. Missing for records without this information. */
  serverTime?: number
}

/**
 * Merges a record from the server into its local row. Fields with unsent changes keep their local value. The server's
 * values of these fields are stored in `held`, and replace the local ones if the user discards the changes. Returns the
 * old row if there is nothing new.
 */
export function mergeServerRow<Row extends SyncFields>(
  received: ServerRow<Row>,
  { old, waiting, serverTime }: Known<Row>,
): Row {
  const stamps = { serverId: received.id, serverTime, storedAt: Date.now() }
  if (!old) return { ...received, ...stamps, syncStatus: SyncStatus.SYNCED, version: 1 } as unknown as Row
  // True if the row had unsent changes that are gone now, for example because the user has discarded them. The server's
  // values then replace them, even if they aren't newer.
  const isUndone = !waiting && old.syncStatus !== SyncStatus.SYNCED
  // True if an earlier release stored the row and didn't know all fields. The missing fields are then added.
  const isPartial = Object.entries(received).some(([name, value]) => value !== undefined && !(name in old))
  const isNews =
    serverTime === undefined ||
    old.serverTime === undefined ||
    serverTime > old.serverTime ||
    (serverTime === old.serverTime && (isUndone || isPartial))
  if (!isNews && !isUndone && old.serverId === received.id) return old
  const names = waiting === 'all' ? Object.keys(received) : (waiting ?? [])
  const server = isNews ? received : (old.held ?? {})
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

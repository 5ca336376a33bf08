import type { Table } from 'dexie'
import { forEachInChunks } from '@/core/activity/forEachInChunks'
import type { RecordList } from '@/core/http/openRecordList'
import { getCurrentUserId } from '@/localdata/currentUser'
import { SyncStatus, type SyncFields } from '@/localdata/db'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { ServerRow } from '@/localdata/repositories/mergeServerRow'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'
import { readKnownVersions, storeKnownVersions, type KnownVersions } from './knownVersions'

export interface MirroredKind<Listed, Row extends SyncFields> {
  repository: SyncedRepository<Row>
  table: Table<Row, string>
  open: () => Promise<RecordList<Listed>>
  toRow: (record: Listed, userId: string) => ServerRow<Row>
  /** The fields that a row contains. */
  fields: readonly string[]
  /**
   * Whether the server's list normally contains this record. Other records stay on this device although they are
   * missing from the list.
   */
  isListed?: (row: Row) => boolean
}

/** The batches are small, so that they don't delay the reaction to a tap. */
const RECORDS_AT_ONCE = 200
const IDS_AT_ONCE = 500

/** Makes this device's copies match the server's complete list. Reads only records and rows that differ. */
export async function mirrorList<Listed, Row extends SyncFields>(
  userId: string,
  { repository, table, open, toRow, fields, isListed = () => true }: MirroredKind<Listed, Row>,
): Promise<void> {
  const askedAt = Date.now()
  const list = await open()
  // Another user may sign in while the server answers, or later. Then nothing more is stored.
  const isOver = () => getCurrentUserId() !== userId
  let changes = 0
  try {
    if (isOver()) return
    const { ids, times } = list.heads
    const known = await readKnownVersions(repository.entityType, userId, fields)
    const unsent = new Set(await table.where('syncStatus').equals(SyncStatus.PENDING).primaryKeys())
    /** Rows for which no record was found in the server's list so far. */
    const unmatched = await readIds(table)

    const found: KnownVersions = new Map()
    const wanted: number[] = []
    await forEachInChunks(ids, (id, place) => {
      const version = known.get(id)
      const isSame = version && version.time >= times[place]! && !unsent.has(version.rowId)
      if (isSame && unmatched.delete(version.rowId)) found.set(id, version)
      else wanted.push(place)
    })

    for (let at = 0; at < wanted.length; at += RECORDS_AT_ONCE) {
      const records = await list.read(wanted.slice(at, at + RECORDS_AT_ONCE))
      if (isOver()) return
      const serverRows = records.map((record) => toRow(record, userId))
      const { rows, news } = await repository.importFromServer(serverRows, askedAt)
      changes += news.length
      for (const { id: rowId, serverId, serverTime } of rows) {
        unmatched.delete(rowId)
        found.set(serverId!, { rowId, time: serverTime! })
      }
    }

    if (isOver()) return
    let listed: Set<string> | undefined
    const isUnlisted = (row: Row) =>
      row.userId === userId && isListed(row) && !(listed ??= new Set(ids)).has(row.serverId!)
    changes += await repository.removeUnlisted([...unmatched], isUnlisted, askedAt)
    if (wanted.length || found.size !== known.size)
      await storeKnownVersions(repository.entityType, userId, fields, found)
  } finally {
    list.close()
    if (changes) recordsChanged(repository.namespace)
  }
}

async function readIds<Row>(table: Table<Row, string>): Promise<Set<string>> {
  const ids = new Set<string>()
  for (let last = ''; ;) {
    const next = await table.where(':id').above(last).limit(IDS_AT_ONCE).primaryKeys()
    for (const id of next) ids.add((last = id))
    if (next.length < IDS_AT_ONCE) return ids
  }
}

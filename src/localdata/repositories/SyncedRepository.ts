import { appLogger } from '@/core/log/appLogger'
import { db, SyncStatus, type SyncFields } from '../db'
import { inTime } from '../inTime'
import { writesOnlyCopies } from '../leavePage'
import { LocalRepository } from './LocalRepository'
import { mergeServerRow, pickFields, type ServerRow } from './mergeServerRow'
import { isDeletion } from './RecordQueue'

/** A record in an answer of the server. */
export interface ServerRecord {
  id: string
  clientId?: string
}

export interface Imported<Row> {
  /** The rows of the records from the server. */
  rows: Row[]
  /** Those that it has changed. */
  news: Row[]
}

/** Rows read or written in one go: they hold up the app for as long as it takes. */
const ROWS_AT_ONCE = 100

async function inPieces<Item>(items: readonly Item[], take: (some: Item[]) => PromiseLike<unknown>): Promise<void> {
  for (let at = 0; at < items.length; at += ROWS_AT_ONCE) await take(items.slice(at, at + ROWS_AT_ONCE))
}

const DAY_MS = 24 * 60 * 60 * 1000

/** Whether something was noted after a list was asked for. A time to come is from a clock that was wrong since. */
export const isSince = (askedAt: number, time: number | undefined): boolean =>
  time !== undefined && time >= askedAt && time <= Date.now()

/** Brings the device's copies together with what the server says of them. */
export abstract class SyncedRepository<Row extends SyncFields> extends LocalRepository<Row> {
  /** Whether a record takes the server's id after its push. */
  protected readonly movesToServerId: boolean = true

  // One record

  markAsSynced(id: string, serverId: string): Promise<void> {
    return this.change(async () => {
      const row = await this.table.get(id)
      if (row) await this.table.put({ ...(await this.nameRow(row, serverId)), syncStatus: SyncStatus.SYNCED })
    })
  }

  /** The server has taken a queued write, and answers with the record as it is now: others may have changed it too. */
  acceptPushed({ id, entityId }: { id: number; entityId: string }, said: ServerRow<Row>): Promise<void> {
    return this.change(async () => {
      const row = await this.locate(entityId)
      await db.syncQueue.delete(id)
      if (!row) return
      if (row.serverId !== said.id) await this.nameRow(row, said.id)
      await this.importNewer([said])
    })
  }

  /** Moves a record to the id that the server gave it. Screens and queued payloads may go on naming the old one. */
  remapLocalId(localId: string, serverId: string): Promise<void> {
    return this.change(async () => {
      const row = await this.table.get(localId)
      if (row) await this.nameRow(row, serverId)
    })
  }

  /**
   * The server knows a record of this device. What stands here under the server's id already, because a list was faster
   * than the answer to our push, is the same record: they become one, with the changes that wait of either.
   */
  protected async nameRow(row: Row, serverId: string): Promise<Row> {
    await this.queue.dropCreation(row.id)
    const id = this.movesToServerId ? serverId : row.id
    const twin = await this.table
      .where('serverId')
      .equals(serverId)
      .and((other) => other.id !== row.id)
      .first()
    const waiting = (await this.queue.waitingFields()).get(row.id)
    const fields = twin && waiting !== 'all' ? { ...twin, ...pickFields(row, waiting ?? []) } : row
    const syncStatus = waiting ? SyncStatus.PENDING : fields.syncStatus
    const named: Row = { ...fields, id, syncStatus, clientId: row.clientId, serverId, storedAt: Date.now() }
    for (const oldId of [row.id, twin?.id ?? id].filter((each) => each !== id)) {
      await this.table.delete(oldId)
      await this.queue.move(oldId, id)
    }
    if (id !== row.id)
      await db.syncMetadata.put({ key: this.linkKey(row.userId, row.id), value: serverId, updatedAt: new Date() })
    await this.table.put(named)
    return named
  }

  /** Removes a record that the server has deleted, with all that was still queued for it. */
  forget(id: string): Promise<void> {
    return this.change(async () => {
      const row = await this.locate(id)
      const serverId = row?.serverId ?? id
      await db.syncMetadata.put({ key: this.goneKey(serverId), value: Date.now(), updatedAt: new Date() })
      await this.drop(id)
      if (row && row.id !== id) await this.drop(row.id)
    })
  }

  /** Whether a record was deleted on this device since then, in whichever tab. */
  async wasDeletedSince(time: number, id: string): Promise<boolean> {
    const row = await this.locate(id)
    if ((await this.queue.of(row?.id ?? id)).some(isDeletion)) return true
    const gone = await db.syncMetadata.get(this.goneKey((await this.getServerId(id)) ?? id))
    return isSince(time, gone && Number(gone.value))
  }

  // Lists

  /** Takes over what the server knows better. Only a list that was asked for before our last write knows less. */
  async importFromServer(rows: ServerRow<Row>[], askedAt?: number): Promise<Imported<Row>> {
    if (!this.getUserId()) return { rows: [], news: [] }
    return this.changeCopies(() => this.importNewer(rows, askedAt))
  }

  protected changeCopies<T>(body: () => Promise<T>): Promise<T> {
    return this.change(() => {
      writesOnlyCopies()
      return body()
    })
  }

  protected async importNewer(said: ServerRow<Row>[], askedAt = Infinity): Promise<Imported<Row>> {
    const known = await this.recognize(said)
    const waiting = await this.queue.waitingFields()
    const gone = await this.goneSince(askedAt)
    const imported: Imported<Row> = { rows: [], news: [] }
    for (const record of said) {
      const old = known.get(record.id)
      // Deleted here: also one that was never copied, whose deletion waits for the server.
      if (gone.has(record.id) || (!old && waiting.has(record.id))) continue
      const serverTime = this.serverTimeOf(record)
      const isOutdated = serverTime === undefined && isSince(askedAt, old?.storedAt)
      const row =
        old && isOutdated ? old : mergeServerRow(record, { old, waiting: old && waiting.get(old.id), serverTime })
      imported.rows.push(row)
      if (row !== old) imported.news.push(row)
    }
    await inPieces(imported.news, (rows) => this.table.bulkPut(rows))
    return imported
  }

  protected serverTimeOf = (said: ServerRow<Row>): number | undefined => said.updatedAt.getTime()

  /** The rows of records from the server, by the server's ids. One whose answer was lost is known by its client id. */
  protected async recognize(records: readonly ServerRecord[]): Promise<Map<string, Row>> {
    const rows = await this.table
      .where('serverId')
      .anyOf(records.map(({ id }) => id))
      .toArray()
    const known = new Map(rows.map((row) => [row.serverId!, row]))
    const unknown = new Map(records.flatMap(({ id, clientId }) => (clientId && !known.has(id) ? [[clientId, id]] : [])))
    if (!unknown.size || !(await this.table.where('syncStatus').equals(SyncStatus.PENDING).count())) return known
    const unnamed = await this.table
      .where('clientId')
      .anyOf([...unknown.keys()])
      .toArray()
    for (const row of unnamed) {
      const serverId = row.serverId ? undefined : unknown.get(row.clientId ?? '')
      if (serverId) known.set(serverId, await this.nameRow(row, serverId))
    }
    return known
  }

  /** Removes those of these rows that the server's whole list lacks: they were deleted elsewhere. */
  removeUnlisted(ids: readonly string[], isUnlisted: (row: Row) => boolean, askedAt: number): Promise<number> {
    return this.changeCopies(async () => {
      const waiting = await this.queue.waitingFields()
      const isGone = (row: Row) =>
        row.serverId !== undefined && !waiting.has(row.id) && !isSince(askedAt, row.storedAt) && isUnlisted(row)
      const gone: string[] = []
      await inPieces(ids, async (some) => {
        for (const row of await this.table.bulkGet(some)) if (row && isGone(row)) gone.push(row.id)
      })
      await this.removeRows(gone)
      const isOld = ({ value }: { value: unknown }) => !isSince(askedAt - DAY_MS, Number(value))
      await db.syncMetadata.where('key').startsWith(this.goneKey('')).and(isOld).delete()
      return gone.length
    })
  }

  protected removeRows = (ids: string[]): PromiseLike<void> => this.table.bulkDelete(ids)

  /**
   * Reads a list from the server without the records that this device has deleted: the server may not have heard of it
   * yet, or only after it had begun to answer.
   */
  async readServer<Listed extends ServerRecord>(read: () => Promise<Listed[]>): Promise<Listed[]> {
    const askedAt = Date.now()
    const records = await read()
    const living = async () => {
      if (await this.queue.hasCreations()) await this.changeCopies(() => this.recognize(records))
      const [deleted, gone] = await Promise.all([this.getDeletedServerIds(), this.goneSince(askedAt)])
      return records.filter(({ id }) => !deleted.has(id) && !gone.has(id))
    }
    try {
      return (await inTime(living())) ?? records
    } catch (failure) {
      appLogger.warn('[Sync] 读取待删除记录失败（忽略）', { error: String(failure) })
      return records
    }
  }

  private async getDeletedServerIds(): Promise<Set<string>> {
    const ids = [...(await this.queue.deletedIds())]
    const rows = ids.length ? await this.table.bulkGet(ids) : []
    return new Set(ids.map((id, at) => rows[at]?.serverId ?? id))
  }

  private goneKey = (serverId: string): string => `${this.entityType}-gone:${serverId}`

  /** What was deleted here, in whichever tab, since a list was asked for. */
  private async goneSince(askedAt: number): Promise<Set<string>> {
    const key = this.goneKey('')
    if (askedAt === Infinity) return new Set()
    const rows = await db.syncMetadata.where('key').startsWith(key).toArray()
    return new Set(rows.filter(({ value }) => isSince(askedAt, Number(value))).map((row) => row.key.slice(key.length)))
  }
}

import { appLogger } from '@/core/log/appLogger'
import { allowAbortOnPageLeave } from '../abortOnPageLeave'
import { db, SyncStatus, type SyncFields } from '../db'
import { withDatabaseTimeout } from '../withDatabaseTimeout'
import { LocalRepository } from './LocalRepository'
import { mergeServerRow, pickFields, type ServerRow } from './mergeServerRow'
import { isDeletion } from './RecordQueue'

/** A record in a response from the server. */
export interface ServerRecord {
  id: string
  clientId?: string
}

export interface Imported<Row> {
  /** The rows of the records from the server. */
  rows: Row[]
  /** The rows that were added or changed by the import. */
  news: Row[]
}

/** The maximum number of rows to read or write in one operation, which blocks the app while it runs. */
const ROWS_AT_ONCE = 100

async function inPieces<Item>(items: readonly Item[], take: (some: Item[]) => PromiseLike<unknown>): Promise<void> {
  for (let at = 0; at < items.length; at += ROWS_AT_ONCE) await take(items.slice(at, at + ROWS_AT_ONCE))
}

const DAY_MS = 24 * 60 * 60 * 1000

/**
 * Whether `time` is later than `askedAt`, the time at which a list was requested. A time in the future doesn't count:
 * it was noted while the device's clock was wrong.
 */
export const isSince = (askedAt: number, time: number | undefined): boolean =>
  time !== undefined && time >= askedAt && time <= Date.now()

/** Merges records from the server into the rows on this device. */
export abstract class SyncedRepository<Row extends SyncFields> extends LocalRepository<Row> {
  /** Whether the server's id replaces the `id` of a row after its push. */
  protected readonly movesToServerId: boolean = true

  // One record

  markAsSynced(id: string, serverId: string): Promise<void> {
    return this.change(async () => {
      const row = await this.table.get(id)
      if (row) await this.table.put({ ...(await this.linkToServer(row, serverId)), syncStatus: SyncStatus.SYNCED })
    })
  }

  /**
   * Handles the response to a pushed change: removes the change from the queue and imports the record, which other
   * devices may have changed too.
   */
  acceptPushed({ id, entityId }: { id: number; entityId: string }, received: ServerRow<Row>): Promise<void> {
    return this.change(async () => {
      const row = await this.locate(entityId)
      await db.syncQueue.delete(id)
      if (!row) return
      if (row.serverId !== received.id) await this.linkToServer(row, received.id)
      await this.importNewer([received])
    })
  }

  /**
   * Gives a record its server id. Screens and queued payloads may still use the old id, so `locate` finds the record by
   * both.
   */
  remapLocalId(localId: string, serverId: string): Promise<void> {
    return this.change(async () => {
      const row = await this.table.get(localId)
      if (row) await this.linkToServer(row, serverId)
    })
  }

  /**
   * Links a row to its record on the server. If a list from the server arrived before the response to the push, there
   * is a second row with this server id: the two are merged, with the unsent changes of both.
   */
  protected async linkToServer(row: Row, serverId: string): Promise<Row> {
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

  /** Removes a record that the server has deleted, with all its queued changes. */
  forget(id: string): Promise<void> {
    return this.change(async () => {
      const row = await this.locate(id)
      const serverId = row?.serverId ?? id
      await db.syncMetadata.put({ key: this.goneKey(serverId), value: Date.now(), updatedAt: new Date() })
      await this.drop(id)
      if (row && row.id !== id) await this.drop(row.id)
    })
  }

  /** Whether a record was deleted on this device since `time`, in any tab. */
  async wasDeletedSince(time: number, id: string): Promise<boolean> {
    const row = await this.locate(id)
    if ((await this.queue.of(row?.id ?? id)).some(isDeletion)) return true
    const gone = await db.syncMetadata.get(this.goneKey((await this.getServerId(id)) ?? id))
    return isSince(time, gone && Number(gone.value))
  }

  // Lists

  /**
   * Imports records that are newer on the server. `askedAt` is the time of the request. The response must not undo what
   * was changed or deleted on this device after that.
   */
  async importFromServer(rows: ServerRow<Row>[], askedAt?: number): Promise<Imported<Row>> {
    if (!this.getUserId()) return { rows: [], news: [] }
    return this.changeCopies(() => this.importNewer(rows, askedAt))
  }

  protected changeCopies<T>(body: () => Promise<T>): Promise<T> {
    return this.change(() => {
      allowAbortOnPageLeave()
      return body()
    })
  }

  protected async importNewer(received: ServerRow<Row>[], askedAt = Infinity): Promise<Imported<Row>> {
    const known = await this.recognize(received)
    const waiting = await this.queue.waitingFields()
    const gone = await this.findDeletedSince(askedAt)
    const imported: Imported<Row> = { rows: [], news: [] }
    for (const record of received) {
      const old = known.get(record.id)
      // Skip records that were deleted on this device. If a record has a queued change but no row, that change is its
      // deletion.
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

  protected serverTimeOf = (received: ServerRow<Row>): number | undefined => received.updatedAt.getTime()

  /**
   * Finds the rows of records from the server, by server id. If the response to a creation was lost, its row is found
   * by the client id.
   */
  protected async recognize(records: readonly ServerRecord[]): Promise<Map<string, Row>> {
    const rows = await this.table
      .where('serverId')
      .anyOf(records.map(({ id }) => id))
      .toArray()
    const known = new Map(rows.map((row) => [row.serverId!, row]))
    const unknown = new Map(records.flatMap(({ id, clientId }) => (clientId && !known.has(id) ? [[clientId, id]] : [])))
    if (!unknown.size || !(await this.table.where('syncStatus').equals(SyncStatus.PENDING).count())) return known
    const unlinked = await this.table
      .where('clientId')
      .anyOf([...unknown.keys()])
      .toArray()
    for (const row of unlinked) {
      const serverId = row.serverId ? undefined : unknown.get(row.clientId ?? '')
      if (serverId) known.set(serverId, await this.linkToServer(row, serverId))
    }
    return known
  }

  /**
   * Checks the rows with these ids. Removes those that are missing in the server's complete list, because another
   * device has deleted them.
   */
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
   * Reads a list from the server and leaves out what was deleted on this device. The server may not have received the
   * deletion before it created the response.
   */
  async readServer<Listed extends ServerRecord>(read: () => Promise<Listed[]>): Promise<Listed[]> {
    const askedAt = Date.now()
    const records = await read()
    const living = async () => {
      if (await this.queue.hasCreations()) await this.changeCopies(() => this.recognize(records))
      const [deleted, gone] = await Promise.all([this.getDeletedServerIds(), this.findDeletedSince(askedAt)])
      return records.filter(({ id }) => !deleted.has(id) && !gone.has(id))
    }
    try {
      return (await withDatabaseTimeout(living())) ?? records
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

  /** The server ids of records that were deleted on this device since `askedAt`, in any tab. */
  private async findDeletedSince(askedAt: number): Promise<Set<string>> {
    const key = this.goneKey('')
    if (askedAt === Infinity) return new Set()
    const rows = await db.syncMetadata.where('key').startsWith(key).toArray()
    return new Set(rows.filter(({ value }) => isSince(askedAt, Number(value))).map((row) => row.key.slice(key.length)))
  }
}

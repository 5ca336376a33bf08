import { appLogger } from '@/core/log/appLogger'
import { db, SyncStatus, type SyncFields } from '../db'
import { LocalRepository } from './LocalRepository'
import { mergeServerRow, pickFields, type ServerRow } from './mergeServerRow'

/** A record in an answer of the server. */
export interface ServerRecord {
  id: string
  clientId?: string
}

/** Rows written in one go: they hold up the app for as long as it takes. */
const ROWS_AT_ONCE = 200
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

  // Lists

  /** Takes over what the server knows better. Only a list that was asked for before our last write knows less. */
  async importFromServer(rows: ServerRow<Row>[], askedAt?: number): Promise<void> {
    if (this.getUserId()) await this.change(() => this.importNewer(rows, { askedAt }))
  }

  protected async importNewer(
    rows: ServerRow<Row>[],
    { askedAt = Infinity, copies }: { askedAt?: number; copies?: Row[] } = {},
  ): Promise<Row[]> {
    const known = await this.recognize(rows, copies)
    const waiting = await this.queue.waitingFields()
    const gone = await this.goneSince(askedAt)
    const newerThanHere = (said: ServerRow<Row>): Row[] => {
      if (gone.has(said.id)) return []
      const old = known.get(said.id)
      const serverTime = this.serverTimeOf(said)
      if (serverTime === undefined && isSince(askedAt, old?.storedAt)) return []
      const merged = mergeServerRow(said, { old, waiting: old && waiting.get(old.id), serverTime })
      return merged === old ? [] : [merged]
    }
    const taken: Row[] = []
    for (let at = 0; at < rows.length; at += ROWS_AT_ONCE) {
      const newer = rows.slice(at, at + ROWS_AT_ONCE).flatMap(newerThanHere)
      if (newer.length) await this.table.bulkPut(newer)
      taken.push(...newer)
    }
    return taken
  }

  protected serverTimeOf = (said: ServerRow<Row>): number | undefined => said.updatedAt.getTime()

  /** The rows of records from the server, by the server's ids. One whose answer was lost is known by its client id. */
  protected async recognize(records: readonly ServerRecord[], copies?: Row[]): Promise<Map<string, Row>> {
    const ids = records.map(({ id }) => id)
    const rows = copies ?? (await this.table.where('serverId').anyOf(ids).toArray())
    const known = new Map(rows.flatMap((row) => (row.serverId ? [[row.serverId, row] as const] : [])))
    const unknown = new Map(records.flatMap(({ id, clientId }) => (clientId && !known.has(id) ? [[clientId, id]] : [])))
    if (!unknown.size) return known
    const unnamed =
      copies ??
      (await this.table
        .where('clientId')
        .anyOf([...unknown.keys()])
        .toArray())
    for (const row of unnamed) {
      const serverId = row.serverId ? undefined : unknown.get(row.clientId ?? '')
      if (serverId) known.set(serverId, await this.nameRow(row, serverId))
    }
    return known
  }

  /**
   * Makes this device's copies the same as the server's whole list: what the list lacks was deleted elsewhere. Answers
   * whether there was anything new.
   */
  async mirrorServer(
    read: () => Promise<ServerRow<Row>[]>,
    isListed: (row: Row) => boolean = () => true,
  ): Promise<boolean> {
    const userId = this.getUserId()
    const askedAt = Date.now()
    const rows = await read()
    // Another user signed in while the server was answering.
    if (!userId || this.getUserId() !== userId) return false
    return this.change(async () => {
      const copies = await this.table.where('userId').equals(userId).toArray()
      const taken = await this.importNewer(rows, { askedAt, copies })
      const ids = new Set(rows.map(({ id }) => id))
      const waiting = await this.queue.waitingFields()
      const isGone = (row: Row) =>
        !waiting.has(row.id) &&
        row.serverId !== undefined &&
        !ids.has(row.serverId) &&
        !isSince(askedAt, row.storedAt) &&
        isListed(row)
      const gone = copies.filter(isGone).map((row) => row.id)
      await this.removeRows(gone)
      const isOld = ({ value }: { value: unknown }) => !isSince(askedAt - DAY_MS, Number(value))
      await db.syncMetadata.where('key').startsWith(this.goneKey('')).and(isOld).delete()
      return taken.length + gone.length > 0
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
    try {
      if (await this.queue.hasCreations()) await this.change(() => this.recognize(records))
      const [deleted, gone] = await Promise.all([this.getDeletedServerIds(), this.goneSince(askedAt)])
      return records.filter(({ id }) => !deleted.has(id) && !gone.has(id))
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

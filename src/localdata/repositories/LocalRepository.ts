import type { Collection, Table } from 'dexie'
import { appLogger } from '@/core/log/appLogger'
import { generateUuid } from '@/core/storage/generateUuid'
import { generateLocalId, isLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '../currentUser'
import { db, SyncStatus, type SyncFields } from '../db'
import { mergeServerRow, pickFields, type ServerRow, type WaitingFields } from './mergeServerRow'
import { countPending, isDeletion, mayHaveArrived, RecordQueue } from './RecordQueue'

/** What a caller gives for a new row. */
export type NewRow<Row extends SyncFields> = Omit<Row, Exclude<keyof SyncFields, 'userId' | 'clientId'>>

/** A record in an answer of the server. */
export interface ServerRecord {
  id: string
  clientId?: string
}

/** Rows written in one go: they hold up the app for as long as it takes. */
const ROWS_AT_ONCE = 200
const DAY_MS = 24 * 60 * 60 * 1000

/**
 * The device's copies of one kind of record. Every change made here is queued for the server in the transaction that
 * makes it, so that a page closed in between leaves both or neither.
 *
 * A deleted row stays until the server has heard of it, but no list and no edit finds it any more.
 */
export abstract class LocalRepository<Row extends SyncFields> {
  protected readonly queue: RecordQueue
  /** Whether a record takes the server's id after its push. */
  protected readonly movesToServerId: boolean = true

  constructor(
    protected readonly table: Table<Row, string>,
    readonly entityType: string,
  ) {
    this.queue = new RecordQueue(entityType)
  }

  getUserId = getCurrentUserId

  protected requireUserId(): string {
    const userId = this.getUserId()
    if (!userId) throw new Error('User not authenticated')
    return userId
  }

  // Finding

  getAll = (): Promise<Row[]> => this.table.toArray()
  getPending = (): Promise<Row[]> => this.table.where('syncStatus').equals(SyncStatus.PENDING).toArray()
  getSynced = (): Promise<Row[]> => this.table.where('syncStatus').equals(SyncStatus.SYNCED).toArray()
  getById = (id: string): Promise<Row | undefined> => this.table.get(id)
  getByServerId = (serverId: string): Promise<Row | undefined> => this.table.where('serverId').equals(serverId).first()

  /** Finds a row, deleted or not, by its own id, by the server's, or by the local id that it had before its push. */
  async locate(id: string): Promise<Row | undefined> {
    return (await this.table.get(id)) ?? (await this.getByServerId((await this.followLink(id)) ?? id))
  }

  /** Finds a row as `locate` does, unless its deletion is queued. */
  async find(id: string): Promise<Row | undefined> {
    const row = await this.locate(id)
    return row && !(await this.queue.of(row.id)).some(isDeletion) ? row : undefined
  }

  /** The id by which the server knows a record; nothing before its first push. */
  async getServerId(id: string): Promise<string | undefined> {
    return (await this.table.get(id))?.serverId ?? (isLocalId(id) ? this.followLink(id) : id)
  }

  /** How a push can name a record. Read as a whole: a list that arrives meanwhile may give the record its id. */
  getStanding(id: string): Promise<{ serverId?: string; hasCreation: boolean }> {
    return db.transaction('r', this.table, db.syncQueue, db.syncMetadata, async () => ({
      serverId: await this.getServerId(id),
      // Also one that was given up: the user may have it sent again.
      hasCreation: await this.hasPendingCreate(id),
    }))
  }

  /** Reads rows and leaves out those whose deletion is queued. */
  protected list(read: () => PromiseLike<Row[]>): Promise<Row[]> {
    return db.transaction('r', this.table, db.syncQueue, async () => {
      const deleted = await this.queue.deletedIds()
      return (await read()).filter((row) => !deleted.has(row.id))
    })
  }

  /**
   * One page of a range, from its end, and how many rows the range has. Only what is shown is read: on a phone ten
   * thousand rows take a fifth of a second.
   */
  protected readPage(
    range: () => Collection<Row, string>,
    { offset = 0, limit, isHere, readHidden }: PageRequest<Row>,
  ): Promise<{ rows: Row[]; total: number }> {
    return db.transaction('r', this.table, db.syncQueue, async () => {
      const deleted = await this.table.bulkGet([...(await this.queue.deletedIds())])
      const hidden = [...deleted, ...((await readHidden?.()) ?? [])].filter((row) => row !== undefined && isHere(row))
      const hiddenIds = new Set(hidden.map((row) => row!.id))
      const shown = hiddenIds.size ? range().filter((row) => !hiddenIds.has(row.id)) : range()
      const rows = limit ? await shown.reverse().offset(offset).limit(limit).toArray() : []
      return { rows, total: (await range().count()) - hiddenIds.size }
    })
  }

  protected listOfUser = (userId: string): Promise<Row[]> =>
    this.list(() => this.table.where('userId').equals(userId).toArray())

  // Changing

  createLocal(fields: NewRow<Row>, id = generateLocalId()): Promise<Row> {
    return this.change(async () => {
      const now = new Date()
      const clientId = fields.clientId ?? generateUuid()
      const stamps = { id, clientId, syncStatus: SyncStatus.PENDING, version: 1, createdAt: now, updatedAt: now }
      const row = { ...fields, ...stamps } as unknown as Row
      await this.table.add(row)
      await this.queue.add(id, 'create', row)
      return row
    })
  }

  updateLocal(id: string, changes: Partial<NewRow<Row>>): Promise<Row | undefined> {
    return this.change(async () => {
      const row = await this.find(id)
      if (!row || this.isForeign(row)) return undefined
      const isOther = (name: string) => !isSame(row[name as keyof Row], changes[name as keyof typeof changes])
      const changed = Object.keys(changes).filter(isOther)
      if (!changed.length) {
        await this.queue.revive(row.id)
        return row
      }
      const stamps = { syncStatus: SyncStatus.PENDING, version: row.version + 1, updatedAt: new Date() }
      const next: Row = { ...row, ...changes, ...stamps }
      await this.table.put(next)
      await this.queue.addEdit(next, changed)
      return next
    })
  }

  delete(id: string): Promise<void> {
    return this.change(async () => {
      const row = await this.locate(id)
      if (row && this.isForeign(row)) return
      const queued = await this.queue.of(row?.id ?? id)
      if (queued.some(isDeletion)) return
      // A create that was sent may have arrived, whatever we heard of it: its record is then deleted by the next push.
      const isKnownHereOnly = row && isLocalId(row.id) && !row.serverId && !queued.some(mayHaveArrived)
      if (isKnownHereOnly) return this.drop(row.id)
      if (row) {
        await this.queue.revive(row.id)
        await this.queue.add(row.id, 'delete', { id: row.id, userId: row.userId }, { priority: 10 })
        await this.table.put({ ...row, syncStatus: SyncStatus.PENDING, updatedAt: new Date() })
      } else if (!isLocalId(id) && this.getUserId()) {
        // Seen in the server's list, never copied to this device.
        await this.queue.add(id, 'delete', { id, userId: this.getUserId() }, { priority: 10 })
      }
    })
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

  protected async drop(id: string): Promise<void> {
    await this.queue.drop(id)
    await this.table.delete(id)
  }

  clearAll = (): Promise<void> => this.table.clear()

  // Standing with the server

  async hasPendingCreate(id: string): Promise<boolean> {
    return (await this.queue.of(id)).some((item) => item.action === 'create')
  }

  /** Whether an earlier write of a record has still to reach the server, where it would undo a later one. */
  async hasQueuedWrite(id: string): Promise<boolean> {
    const row = await this.find(id)
    return !!row && (await this.queue.of(row.id)).length > 0
  }

  /** The user's records of which something still waits for the server, and which fields. */
  readWaiting(): Promise<{ row: Row; fields: WaitingFields }[]> {
    return db.transaction('r', this.table, db.syncQueue, async () => {
      const waiting = await this.queue.waitingFields()
      const deleted = await this.queue.deletedIds()
      const rows = waiting.size ? await this.table.bulkGet([...waiting.keys()]) : []
      const isShown = (row: Row | undefined) => !!row && !deleted.has(row.id) && !this.isForeign(row)
      return rows.flatMap((row) => (isShown(row) ? [{ row: row!, fields: waiting.get(row!.id)! }] : []))
    })
  }

  /** Whether records of this kind wait for their deletion: then an empty list is true, not merely unknown. */
  hasDeleted = async (): Promise<boolean> => (await this.queue.deletedIds()).size > 0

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

  protected linkKey(userId: string, localId: string): string {
    return `${this.entityType}-link:${userId}:${localId}`
  }

  private async followLink(localId: string): Promise<string | undefined> {
    const userId = this.getUserId()
    if (!userId || !isLocalId(localId)) return undefined
    return (await db.syncMetadata.get(this.linkKey(userId, localId)))?.value as string | undefined
  }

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
    const newer = rows.flatMap((said) => {
      if (gone.has(said.id)) return []
      const old = known.get(said.id)
      const serverTime = this.serverTimeOf(said)
      if (serverTime === undefined && old?.storedAt !== undefined && old.storedAt >= askedAt) return []
      const merged = mergeServerRow(said, { old, waiting: old && waiting.get(old.id), serverTime })
      return merged === old ? [] : [merged]
    })
    for (let at = 0; at < newer.length; at += ROWS_AT_ONCE) await this.table.bulkPut(newer.slice(at, at + ROWS_AT_ONCE))
    return newer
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

  /** Makes this device's copies the same as the server's whole list: what the list lacks was deleted elsewhere. */
  async mirrorServer(
    read: () => Promise<ServerRow<Row>[]>,
    isListed: (row: Row) => boolean = () => true,
  ): Promise<void> {
    const userId = this.getUserId()
    const askedAt = Date.now()
    const rows = await read()
    // Another user signed in while the server was answering.
    if (!userId || this.getUserId() !== userId) return
    await this.change(async () => {
      const copies = await this.table.where('userId').equals(userId).toArray()
      await this.importNewer(rows, { askedAt, copies })
      const ids = new Set(rows.map(({ id }) => id))
      const waiting = await this.queue.waitingFields()
      const isGone = (row: Row) =>
        !waiting.has(row.id) &&
        row.serverId !== undefined &&
        !ids.has(row.serverId) &&
        !(row.storedAt !== undefined && row.storedAt >= askedAt) &&
        isListed(row)
      await this.removeRows(copies.filter(isGone).map((row) => row.id))
      const isOld = ({ value }: { value: unknown }) => Number(value) < askedAt - DAY_MS
      await db.syncMetadata.where('key').startsWith(this.goneKey('')).and(isOld).delete()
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
    return new Set(rows.filter(({ value }) => Number(value) >= askedAt).map((row) => row.key.slice(key.length)))
  }

  /** Runs one change of rows and queue as a whole. No request or timer inside: the browser would close it early. */
  protected async change<T>(body: () => Promise<T>): Promise<T> {
    const tables = [this.table, db.syncQueue, db.syncMetadata, ...this.companions]
    // Dexie follows the awaits of an async function only: behind another one, the transaction would end halfway.
    const result = await db.transaction('rw', tables, async () => body())
    countPending()
    return result
  }

  /** Further tables that a change of this kind touches. */
  protected readonly companions: Table[] = []

  private isForeign(row: Row): boolean {
    const userId = this.getUserId()
    return !!userId && row.userId !== userId
  }
}

interface PageRequest<Row> {
  offset?: number
  /** None: only the total is asked for. */
  limit?: number
  /** Whether a row lies in the range. */
  isHere: (row: Row) => boolean
  /** Further rows that the list leaves out. */
  readHidden?: () => PromiseLike<Row[]>
}

const isSame = (one: unknown, other: unknown): boolean => one === other || JSON.stringify(one) === JSON.stringify(other)

/** Sorts rows from the latest to the earliest by one of their times. */
export const newestFirst =
  <Field extends string>(field: Field) =>
  (one: Record<Field, Date>, other: Record<Field, Date>): number =>
    other[field].getTime() - one[field].getTime()

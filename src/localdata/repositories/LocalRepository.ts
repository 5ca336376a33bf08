import Dexie, { type Collection, type Table } from 'dexie'
import { generateUuid } from '@/core/storage/generateUuid'
import { generateLocalId, isLocalId } from '@/core/storage/localIds'
import { countPending } from '../countPending'
import { getCurrentUserId } from '../currentUser'
import { db, SyncStatus, type SyncFields } from '../db'
import type { WaitingFields } from './mergeServerRow'
import { isDeletion, mayHaveArrived, RecordQueue } from './RecordQueue'

/** The fields that a caller provides for a new row. */
export type NewRow<Row extends SyncFields> = Omit<Row, Exclude<keyof SyncFields, 'userId' | 'clientId'>>

/**
 * Stores one kind of record on this device. Every change is saved and queued for the server in the same transaction, so
 * closing the page can't save one without the other.
 *
 * A deleted row stays in the table until the server has deleted the record, but lists and edits no longer find it.
 */
export abstract class LocalRepository<Row extends SyncFields> {
  protected readonly queue: RecordQueue
  constructor(
    protected readonly table: Table<Row, string>,
    readonly entityType: string,
    /** The cache namespace of queries for such records. */
    readonly namespace: string,
  ) {
    this.queue = new RecordQueue(entityType)
    const place = `idb://${db.name}/${table.name}/`
    // When the table changes, the cached totals are outdated. Dexie also reports the writes of other tabs, and "all"
    // when the page returns from the back/forward cache.
    Dexie.on('storagemutated', (parts) => {
      if (Object.keys(parts).some((part) => part === 'all' || part.startsWith(place))) this.totals.clear()
    })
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

  /** Finds a row, deleted or not, by its id, its server id, or the local id that it had before it was pushed. */
  async locate(id: string): Promise<Row | undefined> {
    return (await this.table.get(id)) ?? (await this.getByServerId((await this.followLink(id)) ?? id))
  }

  /** Finds a row as `locate` does, unless its deletion is queued. */
  async find(id: string): Promise<Row | undefined> {
    const row = await this.locate(id)
    return row && !(await this.queue.of(row.id)).some(isDeletion) ? row : undefined
  }

  /** The server's id of a record, undefined before its first push. */
  async getServerId(id: string): Promise<string | undefined> {
    return (await this.table.get(id))?.serverId ?? (isLocalId(id) ? this.followLink(id) : id)
  }

  /**
   * The server id of a record, and whether its creation is still queued. Both are read in one transaction, because the
   * sync may change them at any moment.
   */
  getSyncInfo(id: string): Promise<{ serverId?: string; hasCreation: boolean }> {
    return db.transaction('r', this.table, db.syncQueue, db.syncMetadata, async () => ({
      serverId: await this.getServerId(id),
      // This includes a creation that is no longer retried, because the user can still send it.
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
   * The number of rows in each range. Counting is slow, because the browser counts the rows one by one. So the numbers
   * are kept until the table changes.
   */
  private readonly totals = new Map<string, number>()

  private async countCached(name: string, range: Collection<Row, string>): Promise<number> {
    const total = this.totals.get(name) ?? (await range.count())
    this.totals.set(name, total)
    return total
  }

  /**
   * Reads one page of the rows in `range`, beginning with the last row, and their total number. Only the rows of the
   * page are read: on a phone, reading ten thousand rows takes 0.2 seconds.
   */
  protected readPage(
    range: () => Collection<Row, string>,
    { name, offset = 0, limit, isInRange, readHidden }: PageRequest<Row>,
  ): Promise<{ rows: Row[]; total: number }> {
    return db.transaction('r', this.table, db.syncQueue, async () => {
      const deleted = await this.table.bulkGet([...(await this.queue.deletedIds())])
      const hidden = [...deleted, ...((await readHidden?.()) ?? [])].filter(
        (row) => row !== undefined && isInRange(row),
      )
      const hiddenIds = new Set(hidden.map((row) => row!.id))
      const shown = hiddenIds.size ? range().filter((row) => !hiddenIds.has(row.id)) : range()
      const rows = limit ? await shown.reverse().offset(offset).limit(limit).toArray() : []
      return { rows, total: (await this.countCached(name, range())) - hiddenIds.size }
    })
  }

  protected listOfUser = (userId: string): Promise<Row[]> =>
    this.list(() => this.table.where('userId').equals(userId).toArray())

  // Changing

  /**
   * Creates a row, or returns the existing one with the same `clientId`. If the app is closed right after storing a
   * row, it may repeat the call at the next start.
   */
  createLocal(fields: NewRow<Row>, id = generateLocalId()): Promise<Row> {
    return this.change(async () => {
      const made = fields.clientId ? await this.table.where('clientId').equals(fields.clientId).first() : undefined
      if (made && made.userId === fields.userId) return made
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
      // If the creation was sent, the server may have the record, even without a response. The next push then has to
      // delete it there.
      const isKnownHereOnly = row && isLocalId(row.id) && !row.serverId && !queued.some(mayHaveArrived)
      if (isKnownHereOnly) return this.drop(row.id)
      if (row) {
        await this.queue.revive(row.id)
        await this.queue.add(row.id, 'delete', { id: row.id, userId: row.userId }, { priority: 10 })
        await this.table.put({ ...row, syncStatus: SyncStatus.PENDING, updatedAt: new Date() })
      } else if (!isLocalId(id) && this.getUserId()) {
        // The record is only on the server, not on this device. So there is no row to change, only the deletion to
        // queue.
        await this.queue.add(id, 'delete', { id, userId: this.getUserId()! }, { priority: 10 })
      }
    })
  }

  protected async drop(id: string): Promise<void> {
    await this.queue.drop(id)
    await this.table.delete(id)
  }

  clearAll = (): Promise<void> => this.table.clear()

  // Queued changes

  async hasPendingCreate(id: string): Promise<boolean> {
    return (await this.queue.of(id)).some((item) => item.action === 'create')
  }

  /** Whether a write of this record is still queued. It would overwrite a later write that is sent directly. */
  async hasQueuedWrite(id: string): Promise<boolean> {
    const row = await this.find(id)
    return !!row && (await this.queue.of(row.id)).length > 0
  }

  /** The user's records that have unsent changes, and the changed fields. */
  readWaiting(): Promise<{ row: Row; fields: WaitingFields }[]> {
    return db.transaction('r', this.table, db.syncQueue, async () => {
      const waiting = await this.queue.waitingFields()
      const deleted = await this.queue.deletedIds()
      const rows = waiting.size ? await this.table.bulkGet([...waiting.keys()]) : []
      const isShown = (row: Row | undefined) => !!row && !deleted.has(row.id) && !this.isForeign(row)
      return rows.flatMap((row) => (isShown(row) ? [{ row: row!, fields: waiting.get(row!.id)! }] : []))
    })
  }

  /**
   * Whether deletions of such records are queued. If so, an empty list means that all records were deleted, not that
   * none were loaded.
   */
  hasDeleted = async (): Promise<boolean> => (await this.queue.deletedIds()).size > 0

  protected linkKey(userId: string, localId: string): string {
    return `${this.entityType}-link:${userId}:${localId}`
  }

  private async followLink(localId: string): Promise<string | undefined> {
    const userId = this.getUserId()
    if (!userId || !isLocalId(localId)) return undefined
    return (await db.syncMetadata.get(this.linkKey(userId, localId)))?.value as string | undefined
  }

  /**
   * Changes rows and queue in one transaction. `body` must not wait for requests or timers, or the browser ends the
   * transaction early.
   */
  protected async change<T>(body: () => Promise<T>): Promise<T> {
    const tables = [this.table, db.syncQueue, db.syncMetadata, ...this.companions]
    // Dexie keeps a transaction open during `await` only if it is given an async function, and `body` isn't always one.
    const result = await db.transaction('rw', tables, async () => body())
    countPending()
    return result
  }

  /** Other tables that the transaction in `change` may write to. */
  protected readonly companions: Table[] = []

  private isForeign(row: Row): boolean {
    const userId = this.getUserId()
    return !!userId && row.userId !== userId
  }
}

interface PageRequest<Row> {
  /** The number of rows in the range is cached under this name. */
  name: string
  offset?: number
  /** If missing, only the total is read. */
  limit?: number
  /** Whether a row lies in the range. */
  isInRange: (row: Row) => boolean
  /** Reads rows that the page must not show, such as diaries with a certain tag. */
  readHidden?: () => PromiseLike<Row[]>
}

const isSame = (one: unknown, other: unknown): boolean => one === other || JSON.stringify(one) === JSON.stringify(other)

/** Sorts rows from the latest to the earliest by one of their times. */
export const newestFirst =
  <Field extends string>(field: Field) =>
  (one: Record<Field, Date>, other: Record<Field, Date>): number =>
    other[field].getTime() - one[field].getTime()

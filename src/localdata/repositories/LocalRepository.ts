import type { Collection, Table } from 'dexie'
import { appLogger } from '@/core/log/appLogger'
import { generateLocalId, isLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '../currentUser'
import { db, SyncStatus, type SyncFields, type SyncQueueItem } from '../db'
import { isBeingSent, isDeletion, mayHaveArrived, RecordQueue } from './RecordQueue'

/** A record from the server in the shape of a row; how it stands with the server is noted on import. */
export type ServerRow<Row extends SyncFields> = Omit<Row, 'serverId' | 'syncStatus' | 'version'>

/** What a caller gives for a new row. */
export type NewRow<Row extends SyncFields> = Omit<Row, Exclude<keyof SyncFields, 'userId'>>

/**
 * The device's copies of one kind of record. Every change made here is queued for the server in the transaction that
 * makes it, so that a page closed in between leaves both or neither.
 *
 * A deleted row stays until the server has heard of it, but no list and no edit finds it any more.
 */
export abstract class LocalRepository<Row extends SyncFields> {
  protected readonly queue: RecordQueue
  /** For each server read on its way, what was written or deleted here since it left. */
  private readonly runningReads = new Set<ChangedMeanwhile>()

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
      const row = { ...fields, id, syncStatus: SyncStatus.PENDING, version: 1, createdAt: now, updatedAt: now } as Row
      await this.table.add(row)
      await this.queue.add(id, 'create', row)
      return row
    })
  }

  updateLocal(id: string, changes: Partial<NewRow<Row>>): Promise<Row | undefined> {
    return this.change(async () => {
      const row = await this.find(id)
      if (!row || this.isForeign(row)) return undefined
      const next: Row = {
        ...row,
        ...changes,
        syncStatus: row.syncStatus === SyncStatus.SYNCED ? SyncStatus.PENDING : row.syncStatus,
        version: row.version + 1,
        updatedAt: new Date(),
      }
      await this.table.put(next)
      if (next.syncStatus === SyncStatus.PENDING) await this.queue.addEdit(next.id, next)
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
      this.noteDeleted(id, row)
      if (row) {
        await this.queue.add(row.id, 'delete', { id: row.id }, 10)
        await this.table.put({ ...row, syncStatus: SyncStatus.PENDING, updatedAt: new Date() })
      } else if (!isLocalId(id) && this.getUserId()) {
        // Seen in the server's list, never copied to this device.
        await this.queue.add(id, 'delete', { id, userId: this.getUserId() }, 10)
      }
    })
  }

  /** Removes a record that the server has deleted, with all that was still queued for it. */
  forget(id: string): Promise<void> {
    return this.change(async () => {
      const row = await this.locate(id)
      this.noteDeleted(id, row)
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

  addToSyncQueue = (entityId: string, action: SyncQueueItem['action'], payload: object, priority?: number) =>
    this.queue.add(entityId, action, payload, priority)
  updatePendingCount = (): Promise<void> => this.queue.updatePendingCount()

  async hasPendingCreate(id: string): Promise<boolean> {
    return (await this.queue.of(id)).some((item) => item.action === 'create')
  }

  /** Whether an earlier write of a record has still to reach the server, where it would undo a later one. */
  async hasQueuedWrite(id: string, { besidesSent = false } = {}): Promise<boolean> {
    const row = await this.find(id)
    return !!row && (await this.queue.of(row.id)).some((item) => !item.dead && !(besidesSent && item.sendingAt))
  }

  /** Whether records of this kind wait for their deletion: then an empty list is true, not merely unknown. */
  hasDeleted = async (): Promise<boolean> => (await this.queue.deletedIds()).size > 0

  markAsSynced(id: string, serverId: string): Promise<void> {
    return this.change(async () => {
      await this.mark(id, { serverId, syncStatus: SyncStatus.SYNCED })
      await this.dropTwins(id, serverId)
    })
  }
  markAsFailed = (id: string) => this.mark(id, { syncStatus: SyncStatus.FAILED })
  markAsConflict = (id: string) => this.mark(id, { syncStatus: SyncStatus.CONFLICT })

  /**
   * The server has taken a queued write. An edit made since then stays pending: its own write follows. The row takes
   * the server's time of change, by which later answers are compared.
   */
  acceptPushed(
    item: Pick<SyncQueueItem, 'entityId' | 'payload'>,
    serverId: string,
    known: Partial<Row>,
  ): Promise<void> {
    return this.change(async () => {
      const row = await this.table.get(item.entityId)
      if (!row) return
      const { version } = item.payload
      const isCurrent = version === undefined || version === row.version
      const state = isCurrent ? { ...known, syncStatus: SyncStatus.SYNCED } : {}
      await this.table.put({ ...row, ...state, serverId })
      this.noteWritten(serverId)
      await this.dropTwins(row.id, serverId)
    })
  }

  /** A pull may have brought a record back before the device had noted that it was its own. */
  async dropTwins(id: string, serverId: string): Promise<void> {
    const isTwin = (row: Row) => row.id !== id
    await this.table.where('serverId').equals(serverId).and(isTwin).delete()
  }

  private async mark(id: string, state: Partial<SyncFields>): Promise<void> {
    const change = (row: Row) => void Object.assign(row, state, { updatedAt: new Date() })
    await this.table.where('id').equals(id).modify(change)
  }

  /** Moves a record to the id that the server gave it. Screens and queued payloads may go on naming the old one. */
  remapLocalId(localId: string, serverId: string): Promise<void> {
    return this.change(async () => {
      const row = await this.table.get(localId)
      if (!row) return
      const isEdited = (await this.queue.of(localId)).some((item) => item.action === 'update' && !isBeingSent(item))
      await this.table.delete(localId)
      // The server's answer may stand here already; an edit made since the push is newer than that.
      if (isEdited || !(await this.getByServerId(serverId))) {
        const syncStatus = isEdited ? SyncStatus.PENDING : SyncStatus.SYNCED
        await this.table.put({ ...row, id: serverId, serverId, syncStatus })
      }
      // The server has the record now: whatever is still to be sent changes it.
      await db.syncQueue
        .where('entityId')
        .equals(localId)
        .modify((item) => {
          item.entityId = serverId
          if (item.action === 'create') item.action = 'update'
        })
      await db.syncMetadata.put({ key: this.linkKey(row.userId, localId), value: serverId, updatedAt: new Date() })
    })
  }

  protected linkKey(userId: string, localId: string): string {
    return `${this.entityType}-link:${userId}:${localId}`
  }

  private async followLink(localId: string): Promise<string | undefined> {
    const userId = this.getUserId()
    if (!userId || !isLocalId(localId)) return undefined
    return (await db.syncMetadata.get(this.linkKey(userId, localId)))?.value as string | undefined
  }

  /** Takes over what the server knows better: its record wins over the row here only when it is newer. */
  async importFromServer(rows: ServerRow<Row>[]): Promise<void> {
    if (this.getUserId()) await this.change(() => this.importNewer(rows))
  }

  protected async importNewer(rows: ServerRow<Row>[]): Promise<Row[]> {
    const ids = rows.map((row) => row.id)
    const known = new Map((await this.table.where('serverId').anyOf(ids).toArray()).map((row) => [row.serverId, row]))
    const waiting = await this.queue.waitingIds()
    const newer = rows.flatMap((row) => {
      const old = known.get(row.id)
      // What still waits for its push is newer than anything that the server can say; an edit that was discarded is not.
      const isPending = old?.syncStatus === SyncStatus.PENDING
      const isOutdated = old && (isPending ? waiting.has(old.id) : row.updatedAt <= old.updatedAt)
      return isOutdated ? [] : [toSyncedRow(row, old)]
    })
    await this.table.bulkPut(newer)
    ids.forEach((id) => this.noteWritten(id))
    return newer
  }

  /** Makes this device's copies the same as the server's whole list: what the list lacks was deleted elsewhere. */
  async mirrorServer(
    read: () => Promise<ServerRow<Row>[]>,
    isListed: (row: Row) => boolean = () => true,
  ): Promise<void> {
    const userId = this.getUserId()
    const startedAt = new Date()
    const meanwhile: ChangedMeanwhile = { deleted: new Set(), written: new Set() }
    this.runningReads.add(meanwhile)
    try {
      const rows = await read()
      // Another user signed in while the server was answering.
      if (!userId || this.getUserId() !== userId) return
      await this.change(async () => {
        await this.importNewer(rows.filter(({ id }) => !meanwhile.deleted.has(id)))
        const ids = new Set(rows.map(({ id }) => id))
        const waiting = await this.queue.waitingIds()
        const isGone = (row: Row) =>
          !waiting.has(row.id) &&
          row.serverId !== undefined &&
          !ids.has(row.serverId) &&
          !meanwhile.written.has(row.serverId) &&
          row.updatedAt < startedAt &&
          isListed(row)
        await this.table.where('userId').equals(userId).and(isGone).delete()
      })
    } finally {
      this.runningReads.delete(meanwhile)
    }
  }

  /**
   * Reads from the server without the records that this device has deleted: the server may not have heard of it yet,
   * or only after it had begun to answer. Records written since then may be missing from the answer: their ids come along.
   */
  async readServer<T, Chosen>(
    read: () => Promise<T>,
    choose: (answer: T, isKept: IsKept, written: ReadonlySet<string>) => Chosen,
  ): Promise<Chosen> {
    const meanwhile: ChangedMeanwhile = { deleted: new Set(), written: new Set() }
    this.runningReads.add(meanwhile)
    const deletedBefore = this.getDeletedServerIds()
    try {
      const answer = await read()
      const before = await deletedBefore
      return choose(answer, ({ id }) => !before.has(id) && !meanwhile.deleted.has(id), meanwhile.written)
    } finally {
      this.runningReads.delete(meanwhile)
    }
  }

  private async getDeletedServerIds(): Promise<Set<string>> {
    try {
      const ids = [...(await this.queue.deletedIds())]
      const rows = ids.length ? await this.table.bulkGet(ids) : []
      return new Set(ids.map((id, at) => rows[at]?.serverId ?? id))
    } catch (failure) {
      appLogger.warn('[Sync] 读取待删除记录失败（忽略）', { error: String(failure) })
      return new Set()
    }
  }

  private noteDeleted(id: string, row: Row | undefined): void {
    for (const { deleted } of this.runningReads) deleted.add(row?.serverId ?? id)
  }

  protected noteWritten(serverId: string): void {
    for (const { written } of this.runningReads) written.add(serverId)
  }

  /** Runs one change of rows and queue as a whole. No request or timer inside: the browser would close it early. */
  protected async change<T>(body: () => Promise<T>): Promise<T> {
    const result = await db.transaction('rw', [this.table, db.syncQueue, db.syncMetadata, ...this.companions], body)
    this.queue.countPending()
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

interface ChangedMeanwhile {
  deleted: Set<string>
  written: Set<string>
}

type IsKept = (record: { id: string }) => boolean

/** A known row keeps its own id, whatever the server calls it. */
export const toSyncedRow = <Row extends SyncFields>(row: ServerRow<Row>, old?: Row): Row =>
  ({
    ...old,
    ...row,
    id: old?.id ?? row.id,
    serverId: row.id,
    syncStatus: SyncStatus.SYNCED,
    version: old?.version ?? 1,
  }) as Row

/** Sorts rows from the latest to the earliest by one of their times. */
export const newestFirst =
  <Field extends string>(field: Field) =>
  (one: Record<Field, Date>, other: Record<Field, Date>): number =>
    other[field].getTime() - one[field].getTime()

/**
 * All records of the local server, in one SQLite file. They are read into memory once, and each change is written to
 * disk before the request is answered. Only one process can open the file, so the records in memory are always up to
 * date.
 */
import { randomUUID } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { closeSync, mkdirSync, openSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'
import { repairRecord } from './repairRecord.ts'

export interface Stored {
  id: string
  userId: string
  createdAt: string
  updatedAt: string
}
/** The fields that callers set. The store adds those of `Stored`. */
export type Fields = Record<string, unknown>

const REMOVED = ':removed'
const ID = /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g

export class RecordStore {
  private readonly tables = new Map<string, RecordTable<Fields>>()
  private readonly changes = new Map<string, number>()
  private readonly watchers = new EventEmitter<Record<string, [id: string, userId: string]>>()
  private readonly database: Database.Database
  private readonly put
  private readonly drop

  /** Without a folder the records are only kept in memory. */
  constructor(folder?: string) {
    this.database = openDatabase(folder)
    this.put = this.database.prepare(
      'INSERT INTO records (kind, id, record) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET record = excluded.record',
    )
    this.drop = this.database.prepare('DELETE FROM records WHERE kind = ? AND id = ?')
  }

  table<T extends object = Fields>(name: string): RecordTable<T> {
    let table = this.tables.get(name)
    if (!table) {
      const rows = this.database
        .prepare('SELECT record FROM records WHERE kind = ? ORDER BY place')
        .iterate(name) as Iterable<{ record: string }>
      const write: Write = (owner, id, text) => {
        this.write(name, id, text)
        this.changes.set(owner, this.changesOf(owner) + 1)
        this.watchers.emit(name, id, owner)
      }
      table = new RecordTable(name, readRecords(rows), write, (writeAll) => this.database.transaction(writeAll)())
      if (!name.endsWith(REMOVED)) table.removed = () => this.table(name + REMOVED)
      this.tables.set(name, table)
    }
    return table as unknown as RecordTable<T>
  }

  /**
   * A counter that grows with each change of the user's records. A result that was computed from the records is valid
   * as long as the counter stays the same.
   */
  changesOf(userId: string): number {
    return this.changes.get(userId) ?? 0
  }

  /**
   * Calls `report` after records of this table were added, changed or removed. Changes that are made together are
   * reported together.
   */
  watch(name: string, report: (ids: ReadonlySet<string>, userIds: ReadonlySet<string>) => void) {
    let changed = new Map<string, string>()
    const reportAll = () => {
      const [ids, userIds] = [new Set(changed.keys()), new Set(changed.values())]
      changed = new Map()
      report(ids, userIds)
    }
    this.watchers.on(name, (id, userId) => {
      // Waits a moment, because the event comes before the change of the records in memory.
      if (!changed.size) void Promise.resolve().then(reportAll)
      changed.set(id, userId)
    })
  }

  /** Finds the records that contain a text, such as the id of a file. */
  mentions(text: string): { table: string; id: string }[] {
    const rows = this.database
      .prepare('SELECT kind AS "table", id FROM records WHERE instr(record, ?) > 0')
      .all(text) as unknown[]
    return rows as { table: string; id: string }[]
  }

  /**
   * The ids that appear in this user's records and in no others. When the account is deleted, the files with these ids
   * are deleted, too.
   */
  idsOnlyOf(userId: string): Set<string> {
    const [own, others] = [new Set<string>(), new Set<string>()]
    const rows = this.database.prepare('SELECT record FROM records').iterate() as Iterable<{ record: string }>
    for (const { record } of rows) {
      const ids = (JSON.parse(record) as Stored).userId === userId ? own : others
      for (const [id] of record.matchAll(ID)) ids.add(id)
    }
    others.forEach((id) => own.delete(id))
    return own
  }

  eraseUser(userId: string) {
    const kinds = this.database.prepare('SELECT DISTINCT kind FROM records').all() as { kind: string }[]
    for (const { kind } of kinds) this.table(kind).erase(userId)
  }

  /** Removes old versions of changed and deleted records from the disk. */
  eraseTraces() {
    this.database.exec('PRAGMA wal_checkpoint(TRUNCATE)')
  }

  close() {
    // Releases the lock on the file. `close` alone would keep the file locked until the garbage collector has found
    // every statement.
    this.database.exec('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT id FROM records LIMIT 1')
    this.database.close()
  }

  private write(table: string, id: string, text: string | null) {
    if (text === null) this.drop.run(table, id)
    else this.put.run(table, id, text)
  }
}

function openDatabase(folder?: string): Database.Database {
  const file = folder ? join(folder, 'records.sqlite') : ':memory:'
  if (folder) {
    mkdirSync(folder, { recursive: true })
    // SQLite itself would create a file that other users of this computer can read.
    closeSync(openSync(file, 'a', 0o600))
  }
  const database = new Database(file, {})
  try {
    database.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL')
    // Otherwise deleted rows could still be read from the file.
    database.exec('PRAGMA secure_delete = ON')
    database.exec(
      'CREATE TABLE IF NOT EXISTS records (place INTEGER PRIMARY KEY, kind TEXT, id TEXT, record TEXT, UNIQUE (kind, id))',
    )
  } catch (error) {
    database.close()
    throw error
  }
  return database
}

function* readRecords(rows: Iterable<{ record: string }>): Generator<Stored> {
  for (const { record } of rows) yield JSON.parse(record) as Stored
}

/** Writes the JSON of a record to disk, or deletes it when `text` is null. */
type Write = (userId: string, id: string, text: string | null) => void

/** The records of one kind, such as diaries. Each belongs to a user, and `find` needs that user's id. */
export class RecordTable<T extends object> {
  private readonly byOwner = new Map<string, Map<string, T & Stored>>()
  private readonly ownerOf = new Map<string, string>()
  /**
   * The `clientId`s of removed records. A device that doesn't know of the deletion may send the record again. The
   * server then finds its `clientId` here, and doesn't create the record a second time.
   *
   * Removed messages are all listed, even without a `clientId`, because open chats ask which ones were deleted.
   */
  removed?: () => RecordTable<{ clientId?: unknown }>

  constructor(
    private readonly name: string,
    kept: Iterable<Stored>,
    private readonly write: Write,
    private readonly atOnce: (writeAll: () => void) => void,
  ) {
    for (const record of kept) this.hold(repairRecord(name, record as T & Stored))
  }

  /** Returns the user's records, oldest first. */
  all(userId: string): (T & Stored)[] {
    return [...(this.byOwner.get(userId)?.values() ?? [])]
  }

  ofAllUsers(): (T & Stored)[] {
    return [...this.byOwner.values()].flatMap((records) => [...records.values()])
  }

  find(userId: string, id: string): (T & Stored) | undefined {
    return this.byOwner.get(userId)?.get(id)
  }

  /** Finds a record of any user. The caller has to check who may read it. */
  findOfAnyUser(id: string): (T & Stored) | undefined {
    return this.find(this.ownerOf.get(id) ?? '', id)
  }

  insert(userId: string, fields: T & Partial<Stored>): T & Stored {
    const now = new Date().toISOString()
    const id = fields.id ?? randomUUID()
    if (this.ownerOf.has(id) && this.ownerOf.get(id) !== userId) throw new Error(`Record ${id} is another user's`)
    return this.keep({ ...fields, id, userId, createdAt: fields.createdAt ?? now, updatedAt: now })
  }

  update(record: T & Stored, changes: Partial<T>): T & Stored {
    const latest = this.find(record.userId, record.id)
    // If the record was removed before the changes arrived, nothing is stored.
    if (!latest) return { ...record, ...changes }
    return this.keep(changed(latest, changes))
  }

  /** Updates records by id, all in one transaction. Writing thousands one by one would block all other requests. */
  updateMany(userId: string, changes: ReadonlyMap<string, Partial<T>>): void {
    const texts = [...changes].flatMap(([id, fields]) => {
      const latest = this.find(userId, id)
      return latest ? [[id, this.textOf(changed(latest, fields))] as const] : []
    })
    this.atOnce(() => texts.forEach(([id, text]) => this.write(userId, id, text)))
    for (const [, text] of texts) this.hold(JSON.parse(text) as T & Stored)
  }

  remove(record: Stored) {
    this.removeMany([record])
  }

  /** Removes records, all in one transaction. Removing thousands one by one would block all other requests. */
  removeMany(records: readonly Stored[]) {
    const known: (Stored & { clientId?: unknown })[] = records.flatMap(({ userId, id }) => this.find(userId, id) ?? [])
    this.atOnce(() => {
      for (const { userId, id, clientId } of known) {
        if (clientId || this.name === 'messages') this.removed?.().insert(userId, { id, clientId })
        this.write(userId, id, null)
      }
    })
    for (const { userId, id } of known) {
      this.byOwner.get(userId)?.delete(id)
      this.ownerOf.delete(id)
    }
  }

  /** Removes all records of a user whose account is deleted. Unlike `remove`, this doesn't keep their `clientId`s. */
  erase(userId: string) {
    const records = this.all(userId)
    this.atOnce(() => records.forEach(({ id }) => this.write(userId, id, null)))
    records.forEach(({ id }) => this.ownerOf.delete(id))
    this.byOwner.delete(userId)
  }

  private keep(record: T & Stored): T & Stored {
    const text = this.textOf(record)
    this.write(record.userId, record.id, text)
    // The record in memory must be the same as the one that is read after a restart. So it has no undefined fields, and
    // is a copy of the object that was passed in.
    return this.hold(JSON.parse(text) as T & Stored)
  }

  private textOf(record: T & Stored): string {
    return JSON.stringify(repairRecord(this.name, record))
  }

  private hold(record: T & Stored): T & Stored {
    let records = this.byOwner.get(record.userId)
    if (!records) this.byOwner.set(record.userId, (records = new Map()))
    records.set(record.id, record)
    this.ownerOf.set(record.id, record.userId)
    return record
  }
}

/** Devices only accept a version whose `updatedAt` is later, so two changes in the same millisecond must differ. */
function changed<T extends object>(record: T & Stored, changes: Partial<T>): T & Stored {
  const { id, userId, createdAt } = record
  const updatedAt = new Date(Math.max(Date.now(), Date.parse(record.updatedAt) + 1)).toISOString()
  return { ...record, ...changes, id, userId, createdAt, updatedAt }
}

/**
 * All records of the local server, kept in one SQLite file. They are read into memory once, and a change stands on the
 * disk before it is answered. Only one process can hold the file, so what is in memory is always right.
 */
import { randomUUID } from 'node:crypto'
import { closeSync, mkdirSync, openSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'
import { makeWhole } from './wholeRecord.ts'

export interface Stored {
  id: string
  userId: string
  createdAt: string
  updatedAt: string
}
/** Fields of a record that its writer names; the store adds those of `Stored`. */
export type Fields = Record<string, unknown>

const REMOVED = ':removed'
const ID = /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g

export class RecordStore {
  private readonly tables = new Map<string, RecordTable<Fields>>()
  private readonly changes = new Map<string, number>()
  private readonly database: Database.Database
  private readonly put
  private readonly drop

  /** Without a folder the records live as long as the process. */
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
      }
      table = new RecordTable(name, readRecords(rows), write, (writeAll) => this.database.transaction(writeAll)())
      if (!name.endsWith(REMOVED)) table.removed = () => this.table(name + REMOVED)
      this.tables.set(name, table)
    }
    return table as unknown as RecordTable<T>
  }

  /** Grows with each change of any record of this user: what was worked out of them holds until then. */
  changesOf(userId: string): number {
    return this.changes.get(userId) ?? 0
  }

  /** Where a text stands in records of whatever kind, such as an id that they name. */
  mentions(text: string): { table: string; id: string }[] {
    const rows = this.database
      .prepare('SELECT kind AS "table", id FROM records WHERE instr(record, ?) > 0')
      .all(text) as unknown[]
    return rows as { table: string; id: string }[]
  }

  /** The ids that stand in the records of this user only. */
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

  /** What was changed or removed is no longer on the disk either. */
  eraseTraces() {
    this.database.exec('PRAGMA wal_checkpoint(TRUNCATE)')
  }

  close() {
    // Closing alone keeps the file locked until the garbage collector has found every statement.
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
    // SQLite would let every user of this computer read it.
    closeSync(openSync(file, 'a', 0o600))
  }
  const database = new Database(file, {})
  try {
    database.exec('PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL')
    // Else old rows could still be read out of the file.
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

/** Keeps the record's text on the disk; null drops it. */
type Write = (userId: string, id: string, text: string | null) => void

/** Records of one kind. Every one belongs to a user, and is found with that user's id only. */
export class RecordTable<T extends object> {
  private readonly byOwner = new Map<string, Map<string, T & Stored>>()
  private readonly ownerOf = new Map<string, string>()
  /** What devices may still send again, unaware that another one has removed it. */
  removed?: () => RecordTable<{ clientId?: unknown }>

  constructor(
    private readonly name: string,
    kept: Iterable<Stored>,
    private readonly write: Write,
    private readonly atOnce: (writeAll: () => void) => void,
  ) {
    for (const record of kept) this.hold(makeWhole(name, record as T & Stored))
  }

  /** In the order of their making. */
  all(userId: string): (T & Stored)[] {
    return [...(this.byOwner.get(userId)?.values() ?? [])]
  }

  everyone(): (T & Stored)[] {
    return [...this.byOwner.values()].flatMap((records) => [...records.values()])
  }

  find(userId: string, id: string): (T & Stored) | undefined {
    return this.byOwner.get(userId)?.get(id)
  }

  /** Of any user: only for records that an address of their own opens. */
  findAnyones(id: string): (T & Stored) | undefined {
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
    // Removed while the changes were on their way.
    if (!latest) return { ...record, ...changes }
    return this.keep(changed(latest, changes))
  }

  /** By their ids. The disk is waited for once: one after the other, thousands would keep everybody waiting. */
  updateMany(userId: string, changes: ReadonlyMap<string, Partial<T>>): void {
    const texts = [...changes].flatMap(([id, fields]) => {
      const latest = this.find(userId, id)
      return latest ? [[id, this.textOf(changed(latest, fields))] as const] : []
    })
    this.atOnce(() => texts.forEach(([id, text]) => this.write(userId, id, text)))
    for (const [, text] of texts) this.hold(JSON.parse(text) as T & Stored)
  }

  remove({ id, userId }: Stored) {
    const record = this.find(userId, id) as (Stored & { clientId?: unknown }) | undefined
    if (!record) return
    if (record.clientId) this.removed?.().insert(userId, { id, clientId: record.clientId })
    this.write(userId, id, null)
    this.byOwner.get(userId)?.delete(id)
    this.ownerOf.delete(id)
  }

  /** All of a user, as if it had never been. */
  erase(userId: string) {
    for (const { id } of this.all(userId)) {
      this.write(userId, id, null)
      this.ownerOf.delete(id)
    }
    this.byOwner.delete(userId)
  }

  private keep(record: T & Stored): T & Stored {
    const text = this.textOf(record)
    this.write(record.userId, record.id, text)
    // As it will be after a restart: without undefined fields, and apart from the object that was handed in.
    return this.hold(JSON.parse(text) as T & Stored)
  }

  private textOf(record: T & Stored): string {
    return JSON.stringify(makeWhole(this.name, record))
  }

  private hold(record: T & Stored): T & Stored {
    let records = this.byOwner.get(record.userId)
    if (!records) this.byOwner.set(record.userId, (records = new Map()))
    records.set(record.id, record)
    this.ownerOf.set(record.id, record.userId)
    return record
  }
}

/** Devices take over a record only when its `updatedAt` is later, so two changes in one millisecond must differ. */
function changed<T extends object>(record: T & Stored, changes: Partial<T>): T & Stored {
  const { id, userId, createdAt } = record
  const updatedAt = new Date(Math.max(Date.now(), Date.parse(record.updatedAt) + 1)).toISOString()
  return { ...record, ...changes, id, userId, createdAt, updatedAt }
}

/**
 * All records of the local server: held in memory, every change also appended as one line to a journal.
 * A line that a crash cut short is ignored at the next start, so no change ever damages an earlier one.
 */
import { randomUUID } from 'node:crypto'
import {
  appendFileSync,
  closeSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  writeSync,
} from 'node:fs'
import { dirname } from 'node:path'

export interface Stored {
  id: string
  userId: string
  createdAt: string
  updatedAt: string
}
/** Fields of a record that its writer names; the store adds those of `Stored`. */
export type Fields = Record<string, unknown>

type JournalLine = [table: string, id: string, record: Stored | null]

export class RecordStore {
  private readonly tables = new Map<string, RecordTable<Fields>>()

  /** Without a file the records live as long as the process. */
  constructor(private readonly file?: string) {
    if (file) this.restore(file)
  }

  table<T extends object = Fields>(name: string): RecordTable<T> {
    let table = this.tables.get(name)
    if (!table) {
      table = new RecordTable((id, record) => this.write([name, id, record]))
      this.tables.set(name, table)
    }
    return table as unknown as RecordTable<T>
  }

  private write(line: JournalLine) {
    if (this.file) appendFileSync(this.file, `${JSON.stringify(line)}\n`, { mode: 0o600 })
  }

  private restore(file: string) {
    mkdirSync(dirname(file), { recursive: true })
    if (!existsSync(file)) return
    for (const text of readFileSync(file, 'utf8').split('\n')) {
      const line = parseLine(text)
      if (line) this.table(line[0]).load(line[1], line[2])
    }
    // Start anew with the living records only; the old journal stays until the new one is complete.
    const fresh = `${file}.new`
    const handle = openSync(fresh, 'w', 0o600)
    for (const [name, table] of this.tables)
      for (const record of table.everyone()) writeSync(handle, `${JSON.stringify([name, record.id, record])}\n`)
    fsyncSync(handle)
    closeSync(handle)
    renameSync(fresh, file)
  }
}

function parseLine(text: string): JournalLine | undefined {
  try {
    return JSON.parse(text) as JournalLine
  } catch {
    return undefined
  }
}

/** Records of one kind. Every one belongs to a user, and nobody finds another user's. */
export class RecordTable<T extends object> {
  private readonly byOwner = new Map<string, Map<string, T & Stored>>()
  private readonly ownerOf = new Map<string, string>()

  constructor(private readonly changed: (id: string, record: (T & Stored) | null) => void) {}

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

  /** Whoever it belongs to: only for what an address of its own opens. */
  findAnyones(id: string): (T & Stored) | undefined {
    return this.find(this.ownerOf.get(id) ?? '', id)
  }

  insert(userId: string, fields: T & Partial<Stored>): T & Stored {
    const now = new Date().toISOString()
    const id = fields.id ?? randomUUID()
    return this.keep({ ...fields, id, userId, createdAt: fields.createdAt ?? now, updatedAt: now })
  }

  /** Devices take over a record only when its `updatedAt` is later, so two changes in one millisecond must differ. */
  update(record: T & Stored, changes: Partial<T>): T & Stored {
    const latest = this.find(record.userId, record.id) ?? record
    const updatedAt = new Date(Math.max(Date.now(), Date.parse(latest.updatedAt) + 1)).toISOString()
    const { id, userId, createdAt } = latest
    return this.keep({ ...latest, ...changes, id, userId, createdAt, updatedAt })
  }

  remove(record: Stored) {
    if (this.load(record.id, null)) this.changed(record.id, null)
  }

  /** Takes a record over as it is; null drops it. Tells whether there was one. */
  load(id: string, record: Stored | null): boolean {
    const owner = this.ownerOf.get(id)
    if (record) {
      if (owner !== undefined && owner !== record.userId) this.byOwner.get(owner)?.delete(id)
      let records = this.byOwner.get(record.userId)
      if (!records) this.byOwner.set(record.userId, (records = new Map()))
      records.set(id, record as T & Stored)
      this.ownerOf.set(id, record.userId)
    } else if (owner !== undefined) {
      this.byOwner.get(owner)?.delete(id)
      this.ownerOf.delete(id)
    }
    return owner !== undefined
  }

  private keep(record: T & Stored): T & Stored {
    this.load(record.id, record)
    this.changed(record.id, record)
    return record
  }
}

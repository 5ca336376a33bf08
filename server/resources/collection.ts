/** A plain list of a user's records: read, add, change and delete, with nothing special about it. */
import { Hono } from 'hono'
import { notFound, readBody } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import type { Fields, RecordTable, Stored } from '../storage/RecordStore.ts'

interface CollectionOptions<T extends object> {
  /** What a new record has beyond what its sender gave. */
  defaults?: (userId: string, body: Partial<T>) => Partial<T>
  /** How the list is ordered and chosen; else the newest first. */
  list?: (records: (T & Stored)[]) => (T & Stored)[]
  afterRemove?: (record: T & Stored) => void
}

/** A device that heard no answer sends its new record again, with the same `clientId`. */
export function insertOnce<T extends object>(
  table: RecordTable<T>,
  userId: string,
  fields: T & { clientId?: unknown },
): { record: T & Stored; isNew: boolean } {
  const { clientId } = fields
  const isSame = (record: object) => clientId !== undefined && (record as { clientId?: unknown }).clientId === clientId
  const known = table.all(userId).find(isSame)
  return known ? { record: known, isNew: false } : { record: table.insert(userId, own(fields)), isNew: true }
}

/** A sender's fields without those that only the server gives. */
export function own<T extends object>(fields: T): T {
  const { id: _id, userId: _userId, createdAt: _createdAt, updatedAt: _updatedAt, ...rest } = fields as Fields
  return rest as T
}

export function findOwn<T extends object>(table: RecordTable<T>, userId: string, id: string, what?: string) {
  const record = table.find(userId, id)
  if (!record) throw notFound(what)
  return record
}

export function collection<T extends object = Fields>(table: RecordTable<T>, options: CollectionOptions<T> = {}) {
  const list = options.list ?? ((records) => records.reverse())
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(list(table.all(c.var.userId))))
    .post('/', async (c) => {
      const body = await readBody<T>(c)
      const fields = { ...options.defaults?.(c.var.userId, body), ...body } as T
      return c.json(insertOnce(table, c.var.userId, fields).record, 201)
    })
    .get('/:id', (c) => c.json(findOwn(table, c.var.userId, c.req.param('id'))))
    .on(['PUT', 'PATCH'], '/:id', async (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      return c.json(table.update(record, own(await readBody<T>(c))))
    })
    .delete('/:id', (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      table.remove(record)
      options.afterRemove?.(record)
      return c.json({ message: 'ok' })
    })
}

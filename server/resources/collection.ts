/** Routes for a plain list of a user's records: read, add, change and delete. */
import { Hono, type Context } from 'hono'
import { notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { Fields, RecordTable, Stored } from '../storage/RecordStore.ts'

interface CollectionOptions<T extends object> {
  /** Fields of a new record that the client doesn't send. */
  defaults?: (userId: string, body: Partial<T>) => Partial<T>
  /** Sorts and filters the list. Without it, the newest record comes first. */
  list?: (records: (T & Stored)[]) => (T & Stored)[]
  /** Converts a record for the response. Without this function, the record is sent as it is stored. */
  describe?: (record: T & Stored, c: Context) => unknown
}

/** Every `clientId` in the table, including those of removed records. */
export const knownClientIds = <T extends object>(table: RecordTable<T>, userId: string): Set<string> =>
  new Set(
    [...table.all(userId), ...(table.removed?.().all(userId) ?? [])].map((each) => asText((each as Fields).clientId)),
  )

/** Inserts a record, unless its `clientId` is known: a device that got no response sends its new record again. */
export function insertOnce<T extends object>(
  table: RecordTable<T>,
  userId: string,
  fields: T & { clientId?: unknown },
): { record: T & Stored; isNew: boolean } {
  const { clientId } = fields
  const isSame = (record: object) => !!clientId && (record as { clientId?: unknown }).clientId === clientId
  const known = table.all(userId).find(isSame)
  if (known) return { record: known, isNew: false }
  // Another device has deleted the record meanwhile, so it isn't inserted again. The device that has sent it learns of
  // the deletion at its next sync.
  const removed = table.removed?.().all(userId).find(isSame)
  if (removed) return { record: { ...withoutServerFields(fields), ...removed }, isNew: false }
  return { record: table.insert(userId, withoutServerFields(fields)), isNew: true }
}

/** Removes the fields that only the server may set. */
export function withoutServerFields<T extends object>(fields: T): T {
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
  const describe = options.describe ?? ((record: T & Stored): unknown => record)
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(list(table.all(c.var.userId)).map((record) => describe(record, c))))
    .post('/', async (c) => {
      const body = await readBody<T>(c)
      const fields = { ...options.defaults?.(c.var.userId, body), ...body } as T
      return c.json(describe(insertOnce(table, c.var.userId, fields).record, c), 201)
    })
    .get('/:id', (c) => c.json(describe(findOwn(table, c.var.userId, c.req.param('id')), c)))
    .on(['PUT', 'PATCH'], '/:id', async (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      return c.json(describe(table.update(record, withoutServerFields(await readBody<T>(c))), c))
    })
    .delete('/:id', (c) => {
      table.remove(findOwn(table, c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
}

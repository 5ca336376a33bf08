/** A plain list of a user's records: read, add, change and delete, with nothing special about it. */
import { Hono, type Context } from 'hono'
import { asText, readBody } from '../http/readRequest.ts'
import { notFound } from '../http/refusals.ts'
import type { SignedIn } from '../session.ts'
import type { Fields, RecordTable, Stored } from '../storage/RecordStore.ts'

interface CollectionOptions<T extends object> {
  /** What a new record has beyond what its sender gave. */
  defaults?: (userId: string, body: Partial<T>) => Partial<T>
  /** How the list is ordered and chosen; else the newest first. */
  list?: (records: (T & Stored)[]) => (T & Stored)[]
  /** What the app gets to see of a record. */
  describe?: (record: T & Stored, c: Context) => unknown
}

/** What was made under a `clientId`, also when it was removed since. */
export const madeUnder = <T extends object>(table: RecordTable<T>, userId: string): Set<string> =>
  new Set(
    [...table.all(userId), ...(table.removed?.().all(userId) ?? [])].map((each) => asText((each as Fields).clientId)),
  )

/** A device that heard no answer sends its new record again, with the same `clientId`. */
export function insertOnce<T extends object>(
  table: RecordTable<T>,
  userId: string,
  fields: T & { clientId?: unknown },
): { record: T & Stored; isNew: boolean } {
  const { clientId } = fields
  const isSame = (record: object) => !!clientId && (record as { clientId?: unknown }).clientId === clientId
  const known = table.all(userId).find(isSame)
  if (known) return { record: known, isNew: false }
  // Removed by another device before this one had its answer: it hears so with its next pull.
  const removed = table.removed?.().all(userId).find(isSame)
  if (removed) return { record: { ...own(fields), ...removed }, isNew: false }
  return { record: table.insert(userId, own(fields)), isNew: true }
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
      return c.json(describe(table.update(record, own(await readBody<T>(c))), c))
    })
    .delete('/:id', (c) => {
      table.remove(findOwn(table, c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
}

/** Deleted records stay in the trash of their own kind for 30 days, and come back from there. */
import { Hono, type Context } from 'hono'
import { Refusal } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import { findOwn } from './collection.ts'

export interface Deletable {
  deletedAt?: string | null
}

const KEPT_MS = 30 * 24 * 3600_000

export const isLiving = (record: Deletable) => !record.deletedAt

export function findLiving<T extends Deletable>(table: RecordTable<T>, userId: string, id: string, what?: string) {
  const record = findOwn(table, userId, id, what)
  return isLiving(record) ? record : findOwn(table, userId, '', what)
}

interface TrashOptions<T> {
  describe?: (record: T & Stored, c: Context) => unknown
  /** Removes it with all that belongs to it; gives back which messages went along. */
  destroy?: (record: T & Stored) => Promise<string[]> | void
  /** What else has to change for it to be found again. */
  atRestore?: (record: T & Stored) => Partial<T>
}

export function trashRoutes<T extends Deletable>(table: RecordTable<T>, options: TrashOptions<T> = {}) {
  const { describe = (record) => record, destroy = (record) => table.remove(record), atRestore } = options
  const destroyAll = async (records: (T & Stored)[]) =>
    (await Promise.all(records.map(async (record) => (await destroy(record)) ?? []))).flat()
  const trashed = async (userId: string) => {
    const records = table.all(userId).filter((record) => !isLiving(record))
    const isOver = (record: T) => Date.parse(record.deletedAt!) + KEPT_MS < Date.now()
    await destroyAll(records.filter(isOver))
    return records.filter((record) => !isOver(record)).sort((a, b) => b.deletedAt!.localeCompare(a.deletedAt!))
  }
  const changes = (deletedAt: string | null) => ({ deletedAt }) as Partial<T>

  return new Hono<SignedIn>()
    .get('/trash', async (c) => c.json((await trashed(c.var.userId)).map((record) => describe(record, c))))
    .delete('/trash/empty', async (c) => {
      const records = await trashed(c.var.userId)
      return c.json({ message: 'ok', count: records.length, deletedMessageIds: await destroyAll(records) })
    })
    .post('/:id/restore', (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      return c.json(describe(table.update(record, { ...atRestore?.(record), ...changes(null) }), c))
    })
    .delete('/:id/permanent', async (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      // Another device has taken it back, and this one still shows the list of before.
      if (isLiving(record)) throw new Refusal(409, '已从回收站恢复，没有删除', 'NOT_IN_TRASH')
      return c.json({ message: 'ok', deletedMessageIds: await destroyAll([record]) })
    })
    .delete('/:id', (c) => {
      table.update(findLiving(table, c.var.userId, c.req.param('id')), changes(new Date().toISOString()))
      return c.json({ message: 'ok' })
    })
}

/** Deleted records stay in the trash of their own kind for 30 days, and come back from there. */
import { Hono, type Context } from 'hono'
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

export function trashRoutes<T extends Deletable>(
  table: RecordTable<T>,
  describe: (record: T & Stored, c: Context) => unknown = (record) => record,
  destroyed: (record: T & Stored) => void = () => {},
) {
  const destroy = (record: T & Stored) => {
    table.remove(record)
    destroyed(record)
  }
  const trashed = (userId: string) => {
    const records = table.all(userId).filter((record) => !isLiving(record))
    const isOver = (record: T) => Date.parse(record.deletedAt!) + KEPT_MS < Date.now()
    records.filter(isOver).forEach(destroy)
    return records.filter((record) => !isOver(record)).sort((a, b) => b.deletedAt!.localeCompare(a.deletedAt!))
  }
  const changes = (deletedAt: string | null) => ({ deletedAt }) as Partial<T>

  return new Hono<SignedIn>()
    .get('/trash', (c) => c.json(trashed(c.var.userId).map((record) => describe(record, c))))
    .delete('/trash/empty', (c) => {
      const records = trashed(c.var.userId)
      records.forEach(destroy)
      return c.json({ message: 'ok', count: records.length })
    })
    .post('/:id/restore', (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      return c.json(describe(table.update(record, changes(null)), c))
    })
    .delete('/:id/permanent', (c) => {
      destroy(findOwn(table, c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
    .delete('/:id', (c) => {
      table.update(findLiving(table, c.var.userId, c.req.param('id')), changes(new Date().toISOString()))
      return c.json({ message: 'ok' })
    })
}

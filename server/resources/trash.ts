/** Deleted records stay in the trash of their own kind for 30 days, and come back from there. */
import { Hono, type Context } from 'hono'
import { Refusal } from '../http/refusals.ts'
import type { SignedIn } from '../session.ts'
import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import { findOwn } from './collection.ts'

export interface Deletable {
  deletedAt?: string | null
}

const KEPT_MS = 30 * 24 * 3600_000
/** The `deletedAt` of what was emptied out of the trash but is still shown: no longer listed there, and kept. */
const LONG_AGO = new Date(0).toISOString()

export const isLiving = (record: Deletable) => !record.deletedAt

export function findLiving<T extends Deletable>(table: RecordTable<T>, userId: string, id: string, what?: string) {
  const record = findOwn(table, userId, id, what)
  return isLiving(record) ? record : findOwn(table, userId, '', what)
}

/** The trash of one kind of record. */
export interface Trash<T extends Deletable> {
  table: RecordTable<T>
  describe?: (record: T & Stored, c: Context) => object
  /** Removes it with all that belongs to it; gives back which messages went along. */
  destroy?: (record: T & Stored) => Promise<string[] | void> | void
  /** Those that go into the trash with it, and back; it comes first. */
  whole?: (record: T & Stored) => (T & Stored)[]
  /** Without those that belong to another. */
  listed?: (records: (T & Stored)[]) => (T & Stored)[]
  /** What still shows a record keeps it: neither the clock nor the emptying of the trash takes it away. */
  isShown?: (userId: string) => (record: T & Stored) => boolean
  /** What else has to change for it to be found again. */
  atRestore?: (record: T & Stored) => Partial<T>
}

const isOver = ({ deletedAt }: Deletable) => !!deletedAt && Date.parse(deletedAt) + KEPT_MS < Date.now()

function readTrash<T extends Deletable>({ table, listed = (records) => records }: Trash<T>, userId: string) {
  return listed(table.all(userId).filter((record) => !isLiving(record)))
}

async function destroyIn<T extends Deletable>({ table, destroy }: Trash<T>, record: T & Stored): Promise<string[]> {
  if (destroy) return (await destroy(record)) ?? []
  table.remove(record)
  return []
}

/** Destroys what has been there for 30 days. What fails is tried again the next time, and keeps nothing else there. */
export async function clearOldTrash<T extends Deletable>(trash: Trash<T>, userId: string): Promise<void> {
  const isKept = trash.isShown?.(userId)
  const old = readTrash(trash, userId).filter((record) => isOver(record) && !isKept?.(record))
  // One after the other: years of photos at once would keep the server from answering.
  for (const { id } of old)
    try {
      const record = trash.table.find(userId, id)
      // Restored meanwhile, or cleared by a device that has opened the trash.
      if (record && isOver(record)) await destroyIn(trash, record)
    } catch (failure) {
      console.error('trash', failure)
    }
}

export function trashRoutes<T extends Deletable>(trash: Trash<T>) {
  const { table, describe = (record) => record, atRestore } = trash
  const { whole = (record) => [record], isShown = () => () => false } = trash
  const destroyAll = async (records: (T & Stored)[]) =>
    (await Promise.all(records.map((record) => destroyIn(trash, record)))).flat()
  const trashed = async (userId: string) => {
    await clearOldTrash(trash, userId)
    const records = readTrash(trash, userId).filter((record) => !isOver(record))
    return records.sort((a, b) => b.deletedAt!.localeCompare(a.deletedAt!))
  }
  const changes = (deletedAt: string | null) => ({ deletedAt }) as Partial<T>

  return new Hono<SignedIn>()
    .get('/trash', async (c) => {
      const isKept = isShown(c.var.userId)
      const records = await trashed(c.var.userId)
      // Phones in use know it by this name.
      return c.json(records.map((record) => ({ ...describe(record, c), isInDiary: isKept(record) })))
    })
    .delete('/trash/empty', async (c) => {
      const records = await trashed(c.var.userId)
      const isKept = isShown(c.var.userId)
      records.filter(isKept).forEach((record) => table.update(record, changes(LONG_AGO)))
      const deletedMessageIds = await destroyAll(records.filter((record) => !isKept(record)))
      return c.json({ message: 'ok', count: records.length, deletedMessageIds })
    })
    .post('/:id/restore', (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      const [restored] = whole(record).map((each) => table.update(each, { ...atRestore?.(each), ...changes(null) }))
      return c.json(describe(restored!, c))
    })
    .delete('/:id/permanent', async (c) => {
      const record = findOwn(table, c.var.userId, c.req.param('id'))
      // Another device has taken it back, and this one still shows the list of before.
      if (isLiving(record)) throw new Refusal(409, '已从回收站恢复，没有删除', 'NOT_IN_TRASH')
      return c.json({ message: 'ok', deletedMessageIds: await destroyAll([record]) })
    })
    .delete('/:id', (c) => {
      const record = findLiving(table, c.var.userId, c.req.param('id'))
      const toTrash = changes(new Date().toISOString())
      whole(record).forEach((each) => table.update(each, toTrash))
      return c.json({ message: 'ok' })
    })
}

/**
 * Deleted records stay in the trash for 30 days, and can be restored until then. Each kind of record has its own trash.
 */
import { Hono, type Context } from 'hono'
import { ApiError } from '../http/errors.ts'
import type { SignedIn } from '../session.ts'
import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import { findOwn } from './collection.ts'

export interface Deletable {
  deletedAt?: string | null
}

const KEPT_MS = 30 * 24 * 3600_000
/**
 * If a diary still shows a photo when the trash is emptied, the photo is kept and gets this `deletedAt`. The trash no
 * longer lists it.
 */
const LONG_AGO = new Date(0).toISOString()

export const isNotDeleted = (record: Deletable) => !record.deletedAt

export function findNotDeleted<T extends Deletable>(table: RecordTable<T>, userId: string, id: string, what?: string) {
  const record = findOwn(table, userId, id, what)
  return isNotDeleted(record) ? record : findOwn(table, userId, '', what)
}

/** The trash of one kind of record. */
export interface Trash<T extends Deletable> {
  table: RecordTable<T>
  describe?: (record: T & Stored, c: Context) => object
  /** Deletes the record and everything that belongs to it. Returns the ids of the messages that were deleted too. */
  destroy?: (record: T & Stored) => Promise<string[] | void> | void
  /**
   * Returns the record, followed by the records that are deleted and restored together with it, such as the video of a
   * live photo.
   */
  whole?: (record: T & Stored) => (T & Stored)[]
  /** Leaves out records that are only a part of another record, such as the video of a live photo. */
  listed?: (records: (T & Stored)[]) => (T & Stored)[]
  /**
   * Whether the record is still shown somewhere, such as a photo in a diary. Then it is not destroyed, neither after 30
   * days nor when the trash is emptied.
   */
  isShown?: (userId: string) => (record: T & Stored) => boolean
  /** More changes to a restored record. For example, a file moves to the top level if its folder was deleted. */
  atRestore?: (record: T & Stored) => Partial<T>
}

const isOver = ({ deletedAt }: Deletable) => !!deletedAt && Date.parse(deletedAt) + KEPT_MS < Date.now()

function readTrash<T extends Deletable>({ table, listed = (records) => records }: Trash<T>, userId: string) {
  return listed(table.all(userId).filter((record) => !isNotDeleted(record)))
}

async function destroyIn<T extends Deletable>({ table, destroy }: Trash<T>, record: T & Stored): Promise<string[]> {
  if (destroy) return (await destroy(record)) ?? []
  table.remove(record)
  return []
}

/**
 * Destroys records that have been in the trash for 30 days. If one of them can't be destroyed, the others still are,
 * and the next call tries again.
 */
export async function clearOldTrash<T extends Deletable>(trash: Trash<T>, userId: string): Promise<void> {
  const isKept = trash.isShown?.(userId)
  const old = readTrash(trash, userId).filter((record) => isOver(record) && !isKept?.(record))
  // One after the other: deleting years of photos at once would block the server.
  for (const { id } of old)
    try {
      const record = trash.table.find(userId, id)
      // The record may have been restored or destroyed meanwhile.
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
      // `isInDiary` is also true for the pictures of a theme. The field keeps its name, because released phone apps
      // read it.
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
      // Another device has restored the record, and this one still shows the old list.
      if (isNotDeleted(record)) throw new ApiError(409, '已从回收站恢复，没有删除', 'NOT_IN_TRASH')
      return c.json({ message: 'ok', deletedMessageIds: await destroyAll([record]) })
    })
    .delete('/:id', (c) => {
      const record = findNotDeleted(table, c.var.userId, c.req.param('id'))
      const toTrash = changes(new Date().toISOString())
      whole(record).forEach((each) => table.update(each, toTrash))
      return c.json({ message: 'ok' })
    })
}

import { db, type FileCacheRecord } from '../db'
import { legacyMediaCacheRecordId, parseMediaUrl, resolveMediaCacheIdentity } from './mediaIdentity'

/** Deletes a row of `fileCache`, and its file if the device has a file system. */
export type DeleteItem = (id: string) => Promise<void>

export interface MediaCacheStats {
  count: number
  bytes: number
  newestLastAccessAt: Date | null
  oldestLastAccessAt: Date | null
}

const items = () => db.fileCache.where('id').startsWith('media_')

export const accessTime = ({ lastAccessAt, createdAt }: FileCacheRecord): number =>
  (lastAccessAt ?? createdAt).getTime()

export const listMediaCacheItems = (): Promise<FileCacheRecord[]> => items().toArray()

/** The id is a hash, and two URLs may have the same one. So `sourcePath` is compared too. */
export async function findMediaCacheItem(url: string): Promise<FileCacheRecord | undefined> {
  const { id, sourcePath } = resolveMediaCacheIdentity(url)
  const row = await db.fileCache.get(id)
  return row?.sourcePath === sourcePath ? row : undefined
}

async function deleteAll(deleteItem: DeleteItem, ids: string[]): Promise<number> {
  for (const id of ids) await deleteItem(id)
  return ids.length
}

export async function removeMediaCacheByUrl(deleteItem: DeleteItem, url: string): Promise<void> {
  const row = await findMediaCacheItem(url)
  if (row) await deleteItem(row.id)
  const legacy = legacyMediaCacheRecordId(url)
  if (!legacy || legacy.id === row?.id) return
  if ((await db.fileCache.get(legacy.id))?.sourcePath === legacy.sourcePath) await deleteItem(legacy.id)
}

/** Deletes the cached copies, in all sizes, of the files at these paths. */
export async function removeMediaCacheByPathnames(deleteItem: DeleteItem, paths: readonly string[]): Promise<number> {
  const pathOf = (path = '') => (path ? parseMediaUrl(path)?.pathname : undefined)
  const wanted = new Set(paths.map(pathOf).filter(Boolean))
  if (!wanted.size) return 0
  const found = await items()
    .filter(({ sourcePath }) => wanted.has(pathOf(sourcePath)))
    .primaryKeys()
  return deleteAll(deleteItem, found)
}

/** Deletes the cached copies, in all sizes, of one drive file. */
export async function purgeMediaCacheByFileId(deleteItem: DeleteItem, fileId: string): Promise<number> {
  if (!fileId) return 0
  const ids = await db.fileCache.where({ fileId }).primaryKeys()
  return deleteAll(
    deleteItem,
    ids.filter((id) => id.startsWith('media_')),
  )
}

export const removeAllMediaCacheItems = async (deleteItem: DeleteItem): Promise<number> =>
  deleteAll(deleteItem, await items().primaryKeys())

export async function readMediaCacheStats(): Promise<MediaCacheStats> {
  const rows = await listMediaCacheItems()
  const times = rows.map(accessTime).sort((a, b) => a - b)
  const date = (time: number | undefined) => (time === undefined ? null : new Date(time))
  return {
    count: rows.length,
    bytes: rows.reduce((sum, { size }) => sum + (size || 0), 0),
    newestLastAccessAt: date(times[times.length - 1]),
    oldestLastAccessAt: date(times[0]),
  }
}

import { db } from '@/localdata/db'
import type { PlainFile } from '@/media/private/vaultFiles'

/**
 * What the kept answers and conversations tell of the files. Addresses are signed anew in each answer, and by these the
 * device and the browser keep their pictures.
 */
export async function findCopies(fileIds: ReadonlySet<string>): Promise<PlainFile[]> {
  const found: PlainFile[] = []
  const look = (value: unknown): void => {
    if (typeof value !== 'object' || value === null) return
    if (Array.isArray(value)) return value.forEach(look)
    const { id, fileId = id, url, thumbnailUrl, filename = '' } = value as Partial<PlainFile> & { fileId?: string }
    if (fileId && fileIds.has(fileId)) found.push({ id: fileId, url, thumbnailUrl, filename, mimeType: '' })
    Object.values(value).forEach(look)
  }
  for (const table of [db.queryCache, db.chatSnapshots, db.groupSnapshots, db.noteMessages]) await table.each(look)
  const kept = await db.fileCache
    .where('fileId')
    .anyOf([...fileIds])
    .toArray()
  return [...found, ...kept.map(({ fileId = '' }) => ({ id: fileId, filename: '', mimeType: '' }))]
}

import { db } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'

/** Finds the cached pictures of files. Most are cached without a file id, but their URL contains it. */
export async function findCachedPictures(fileIds: readonly string[]): Promise<{ id: string; fileId: string }[]> {
  const found: { id: string; fileId: string }[] = []
  await db.fileCache
    .where('id')
    .startsWith('media_')
    .each(({ id, sourcePath = '' }) => {
      const fileId = fileIds.find((each) => each && sourcePath.includes(each))
      if (fileId) found.push({ id, fileId })
    })
  return found
}

/** Deletes the pictures in every size. They may be cached again later. */
export async function deleteCachedPictures(fileIds: readonly string[]): Promise<void> {
  for (const { id } of await findCachedPictures(fileIds)) await fileStorageService.deleteFile(id)
}

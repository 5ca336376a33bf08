import { db, filesOfUpload } from './db'

/**
 * Deletes everything that this device stores for one user. Unsent changes of other users stay, with the photos and
 * recordings that they reference.
 */
export async function clearUserData(userId: string): Promise<void> {
  const isOwn = (row: { userId?: unknown } | undefined) => row?.userId === undefined || row.userId === userId
  await db.transaction('rw', db.tables, async () => {
    const goalIds = await db.goals.where({ userId }).primaryKeys()
    await db.keyResults.where('goalId').anyOf(goalIds).delete()
    await db.syncQueue.filter(({ payload }) => isOwn(payload)).delete()
    await db.syncMetadata
      .filter(({ key }) => key.includes(`-link:${userId}:`) || key.includes(`-versions:${userId}:`))
      .delete()
    for (const table of db.tables) {
      const { idxByName } = table.schema
      if (idxByName.userId) await table.where({ userId }).delete()
    }
    // In these two tables, earlier releases stored rows without a user id. So the tables are emptied completely.
    await Promise.all(['userSettings', 'userInfo'].map((name) => db.table(name).clear()))
    await db.mediaUploads.filter(isOwn).delete()
    await db.videoUploads.filter(isOwn).delete()
    const referencedIds = await findReferencedFiles()
    await db.fileCache.filter(({ id, userId: owner }) => (owner ? owner === userId : !referencedIds.has(id))).delete()
  })
}

/**
 * Ids of the files that the remaining uploads and diaries use. Files of earlier releases have no user id, so they are
 * only deleted if nothing uses them.
 */
async function findReferencedFiles(): Promise<Set<string>> {
  const referencedIds = new Set<string>()
  await db.mediaUploads.each((task) =>
    filesOfUpload(task)
      .flat()
      .forEach((id) => referencedIds.add(id)),
  )
  await db.videoUploads.each(({ fileCacheId }) => referencedIds.add(fileCacheId))
  await db.diaries.each(({ images }) => images?.forEach(({ id }) => referencedIds.add(id)))
  return referencedIds
}

import { db, filesOfUpload } from './db'

/**
 * Removes one user's rows. Another one may have entries that still wait for the server; those stay, with the photos and
 * recordings that they name.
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
    // Left by earlier releases, without a name.
    await Promise.all(['userSettings', 'userInfo'].map((name) => db.table(name).clear()))
    await db.mediaUploads.filter(isOwn).delete()
    await db.videoUploads.filter(isOwn).delete()
    const named = await namedFiles()
    await db.fileCache.filter(({ id, userId: owner }) => (owner ? owner === userId : !named.has(id))).delete()
  })
}

/** The files of users who still have something here. Rows of earlier releases don't say whose they are. */
async function namedFiles(): Promise<Set<string>> {
  const named = new Set<string>()
  await db.mediaUploads.each((task) =>
    filesOfUpload(task)
      .flat()
      .forEach((id) => named.add(id)),
  )
  await db.videoUploads.each(({ fileCacheId }) => named.add(fileCacheId))
  await db.diaries.each(({ images }) => images?.forEach(({ id }) => named.add(id)))
  return named
}

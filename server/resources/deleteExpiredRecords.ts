/** Deletes records that are only kept for some days, even if the user never opens the trash. */
import { clearOldArchives } from '../exporting/exports.ts'
import { fileTrash } from '../media/uploads.ts'
import { courseTrash } from '../wellbeing/workouts.ts'
import type { World } from '../World.ts'
import { diaryTrash } from './diaries.ts'
import { goalTrash } from './goals.ts'
import { clearOldTrash } from './trash.ts'
import { webPageTrash } from './webPages.ts'

/** Can be called at any time. If the server is killed before everything is deleted, the next call deletes the rest. */
export async function deleteExpiredRecords(world: World, userId: string): Promise<void> {
  // Diaries are deleted before files, because a photo stays as long as a diary shows it.
  await clearOldTrash(diaryTrash(world), userId)
  await clearOldTrash(goalTrash(world), userId)
  await clearOldTrash(webPageTrash(world), userId)
  await clearOldTrash(courseTrash(world), userId)
  await clearOldTrash(fileTrash(world), userId)
  await clearOldArchives(world, userId)
}

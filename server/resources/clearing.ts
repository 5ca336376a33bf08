/** What the app promises to keep for some days only goes when they are over, whether its user looks or not. */
import { clearOldArchives } from '../exporting/exports.ts'
import { fileTrash } from '../media/uploads.ts'
import { courseTrash } from '../wellbeing/workouts.ts'
import type { World } from '../World.ts'
import { diaryTrash } from './diaries.ts'
import { goalTrash } from './goals.ts'
import { clearOldTrash } from './trash.ts'
import { webPageTrash } from './webPages.ts'

/** May be called at any time: what a killed server has left is found again. */
export async function clearWhatIsOver(world: World, userId: string): Promise<void> {
  // Before the files: a diary keeps the photos that it shows.
  await clearOldTrash(diaryTrash(world), userId)
  await clearOldTrash(goalTrash(world), userId)
  await clearOldTrash(webPageTrash(world), userId)
  await clearOldTrash(courseTrash(world), userId)
  await clearOldTrash(fileTrash(world), userId)
  await clearOldArchives(world, userId)
}

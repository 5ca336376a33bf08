import type { Media } from '../media.ts'
import { isPrivate, messagesOf, messagesWith } from '../messages.ts'
import { diariesOf, type Diary } from '../resources/diaries.ts'
import { dayOfJotting, isJotting } from '../resources/notes.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { jottingsWithText, photosOf, withPhotos, type JottingText } from './jottingsOfDay.ts'
import { updateDiaryText } from './updateDiaryText.ts'

/**
 * Call this when a file became private or public. Removes the jottings with this file from the generated diaries, or
 * returns them to the diary of their day.
 */
export function updatePrivateJottings(world: World, { userId, id: fileId }: Media): void {
  const clock = userClock(world, userId)
  for (const jotting of messagesWith(world, userId, fileId).filter(isJotting)) {
    const isHidden = isPrivate(world, jotting)
    for (const diary of diariesOf(world).all(userId)) {
      const { date, sourceRefs } = diary
      // Only diaries that were generated from jottings have references.
      const isIn = sourceRefs?.some(({ ids }) => ids.includes(jotting.id))
      if (isIn !== isHidden || !(isIn || date.startsWith(dayOfJotting(jotting, clock)))) continue
      const jottings = [...jottingsIn(world, diary), ...jottingsWithText(world, [jotting])]
        .filter(({ id }) => !isHidden || id !== jotting.id)
        .sort((a, b) => a.createdAt.localeCompare(b.createdAt))
      diariesOf(world).update(diary, {
        ...updateDiaryText(diary, jottings),
        imageIds: withPhotos(diary, photosOf(world, userId, [jotting])),
      })
    }
  }
}

/**
 * The jottings as they are in the diary. They may have been changed or deleted since, but the diary follows that only
 * when the user has it generated again.
 */
function jottingsIn(world: World, { userId, sourceRefs = [] }: Diary): JottingText[] {
  return [...new Set(sourceRefs.flatMap(({ ids }) => ids))].map((id) => ({
    id,
    words: sourceRefs.flatMap(({ anchor, ids }) => (ids.includes(id) ? anchor : [])).join('\n\n'),
    createdAt: messagesOf(world).find(userId, id)?.createdAt ?? '',
  }))
}

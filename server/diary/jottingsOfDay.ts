/** The jottings of a day from which a diary is made. Jottings in the private space are left out. */
import { asText } from '../http/readRequest.ts'
import { remainingMedia, type Media } from '../media.ts'
import { isPrivate, mediaIdsOf, messagesOf, typedOrSpokenText, type Message } from '../messages.ts'
import type { Diary } from '../resources/diaries.ts'
import { dayOfJotting, isJotting } from '../resources/notes.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

export function jottingsOfDay(world: World, userId: string, day: string): Message[] {
  const clock = userClock(world, userId)
  return messagesOf(world)
    .all(userId)
    .filter((message) => isJotting(message) && dayOfJotting(message, clock) === day && !isPrivate(world, message))
}

/**
 * The typed text, or the transcript as the user has corrected it. Empty for photos and files: `captionOf` finds their
 * text.
 */
const wordsOf = (message: Message): string =>
  ['text', 'voice'].includes(message.type) ? typedOrSpokenText(message) : ''

export const paragraphsOf = (text: string): string[] => text.split('\n\n').map((paragraph) => paragraph.trim())

/** A jotting as it appears in a diary. */
export interface JottingText {
  id: string
  words: string
  createdAt: string
}

/** Sorted by the time of writing, because jottings that were written offline arrive late. */
export const jottingsWithText = (world: World, notes: readonly Message[]): JottingText[] =>
  notes
    .map((note) => {
      const paragraphs = paragraphsOf(wordsOf(note) || captionOf(world, note)).filter(Boolean)
      return { id: note.id, words: paragraphs.join('\n\n'), createdAt: note.createdAt }
    })
    .filter(({ words }) => words)
    .sort((a, b) => a.createdAt.localeCompare(b.createdAt))

/**
 * The text that the user has written beside photos or a file. Empty if the message contains only the name of the file
 * or a placeholder such as [图片].
 */
function captionOf(world: World, note: Message): string {
  const names = remainingMedia(world, note.userId, mediaIdsOf(note)).map(({ filename }) => filename)
  return !names.length || /^\[[^[\]]+\]$/.test(note.content) || names.includes(note.content) ? '' : note.content
}

/** The references from a diary to a jotting: one for each paragraph that the diary takes from it. */
export const sourcesOf = ({ id, words }: JottingText): NonNullable<Diary['sourceRefs']> =>
  paragraphsOf(words).map((anchor) => ({ anchor, ids: [id] }))

/** The photos of the jottings, without those in the trash. */
export const photosOf = (world: World, userId: string, notes: readonly Message[]): Media[] =>
  remainingMedia(world, userId, [...new Set(notes.flatMap(mediaIdsOf))]).filter(
    (media) => media.type === 'image' && isNotDeleted(media),
  )

/** The photos of a diary together with those of the jottings, but without those that the user has removed from it. */
export const withPhotos = (
  { imageIds, removedImageIds = [] }: Pick<Diary, 'imageIds' | 'removedImageIds'>,
  photos: readonly Media[],
): string[] => [...new Set([...imageIds, ...photos.map(({ id }) => id)])].filter((id) => !removedImageIds.includes(id))

/** The first place that is named in the photos and jottings of the day. */
export const placeOf = (photos: readonly Media[], notes: readonly Message[]): string | undefined =>
  [...photos, ...notes].map(({ locationName }) => asText(locationName).trim()).find(Boolean)

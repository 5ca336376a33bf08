/** The jottings of a day, as a diary is made of them. What lies in the private space is told on to none. */
import { asText } from '../http/readRequest.ts'
import { remainingMedia, type Media } from '../media.ts'
import { isPrivate, mediaIdsOf, messagesOf, spokenWords, type Message } from '../messages.ts'
import type { Diary } from '../resources/diaries.ts'
import { dayOfJotting, isJotting } from '../resources/notes.ts'
import { isLiving } from '../resources/trash.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

export function jottingsOfDay(world: World, userId: string, day: string): Message[] {
  const clock = userClock(world, userId)
  return messagesOf(world)
    .all(userId)
    .filter((message) => isJotting(message) && dayOfJotting(message, clock) === day && !isPrivate(world, message))
}

/** What was said may have been put right since. Photos and files have a name in the place of words. */
const wordsOf = (message: Message): string => (['text', 'voice'].includes(message.type) ? spokenWords(message) : '')

export const paragraphsOf = (text: string): string[] => text.split('\n\n').map((paragraph) => paragraph.trim())

/** A jotting as a diary tells it. */
export interface ToldJotting {
  id: string
  words: string
  createdAt: string
}

/** In the order of their writing: one that waited for the link came late. */
export const toldJottings = (world: World, notes: readonly Message[]): ToldJotting[] =>
  notes
    .map((note) => {
      const paragraphs = paragraphsOf(wordsOf(note) || captionOf(world, note)).filter(Boolean)
      return { id: note.id, words: paragraphs.join('\n\n'), createdAt: note.createdAt }
    })
    .filter(({ words }) => words)
    .sort((a, b) => a.createdAt.localeCompare(b.createdAt))

/** What was written beside photos or a file; without it their name stands there. */
function captionOf(world: World, note: Message): string {
  const names = remainingMedia(world, note.userId, mediaIdsOf(note)).map(({ filename }) => filename)
  return !names.length || /^\[[^[\]]+\]$/.test(note.content) || names.includes(note.content) ? '' : note.content
}

/** Each paragraph leads back to its jotting. */
export const sourcesOf = ({ id, words }: ToldJotting): NonNullable<Diary['sourceRefs']> =>
  paragraphsOf(words).map((anchor) => ({ anchor, ids: [id] }))

/** Those that lie in the trash are left out. */
export const photosOf = (world: World, userId: string, notes: readonly Message[]): Media[] =>
  remainingMedia(world, userId, [...new Set(notes.flatMap(mediaIdsOf))]).filter(
    (media) => media.type === 'image' && isLiving(media),
  )

/** Where the day was, as far as its photos and jottings know. */
export const placeOf = (photos: readonly Media[], notes: readonly Message[]): string | undefined =>
  [...photos, ...notes].map(({ locationName }) => asText(locationName).trim()).find(Boolean)

/** Applies the latest changes of a day's jottings to the diary that was generated at night. */
import type { Message } from '../messages.ts'
import { diariesOf, type Diary } from '../resources/diaries.ts'
import type { World } from '../World.ts'
import { jottingsWithText, photosOf, placeOf, sourcesOf, type JottingText } from './jottingsOfDay.ts'

/**
 * Adds new jottings, and follows changes and deletions of those that are already in the diary. Everything else stays in
 * place. A paragraph that the user has edited is the user's own, even if it came from a jotting.
 */
export function updateDiaryFromJottings(world: World, diary: Diary, notes: readonly Message[]): Diary {
  const photos = photosOf(world, diary.userId, notes)
  return diariesOf(world).update(diary, {
    ...updateContent(diary, jottingsWithText(world, notes)),
    location: diary.location || placeOf(photos, notes),
    imageIds: [...new Set([...diary.imageIds, ...photos.map(({ id }) => id)])],
  })
}

/**
 * Separates the paragraphs. `updateContent` also puts it before the first and after the last paragraph, so that a
 * search finds only whole paragraphs.
 */
const GAP = '\n\n'
/** A placeholder for the paragraphs of a jotting. */
const mark = (id: string): string => `\0${id}\0`

function updateContent(diary: Diary, jottings: readonly JottingText[]): Pick<Diary, 'content' | 'sourceRefs'> {
  const { sourceRefs = [], nightHeadings = [] } = diary
  const refsOf = (id: string) => sourceRefs.filter(({ ids }) => ids.includes(id))
  let text = GAP + diary.content.trim() + GAP
  const replace = (before: string, now: string) => {
    text = text.replace(before, () => now)
  }

  for (const id of new Set(sourceRefs.flatMap(({ ids }) => ids))) {
    const told = refsOf(id).map(({ anchor }) => anchor)
    replace(GAP + told.join(GAP) + GAP, GAP + mark(id) + GAP)
  }
  let last = ''
  for (const { id, words } of jottings) {
    if (!text.includes(mark(id))) {
      if (refsOf(id).length || text.includes(GAP + words + GAP)) continue
      // A new jotting goes below the one that was written before it. If there is none, it goes above the first jotting in
      // the diary, or to the top.
      const [next = ''] = /\0.+?\0/.exec(text) ?? []
      if (last) replace(last, last + GAP + mark(id))
      else replace(next || GAP, next ? mark(id) + GAP + next : GAP + mark(id) + GAP)
    }
    last = mark(id)
  }

  const refs = jottings.flatMap((jotting) =>
    text.includes(mark(jotting.id)) ? sourcesOf(jotting) : refsOf(jotting.id),
  )
  text = text.replace(/\n\n\0(.+?)\0/g, (_, id) => {
    const jotting = jottings.find((each) => each.id === id)
    return jotting ? GAP + jotting.words : ''
  })
  // A heading is removed when nothing is left below it.
  for (const heading of nightHeadings)
    text = text.replace(GAP + heading + GAP, (found, at: number) =>
      /^(?:## |$)/.test(text.slice(at + found.length)) ? GAP : found,
    )
  return { content: text.trim(), sourceRefs: refs }
}

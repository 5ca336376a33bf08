/**
 * Other records say what a file is called: a message's words, a proposal, a card. While the file is private they don't,
 * and afterwards they say it again.
 */
import { allMediaOf, type HiddenWord, type Media } from '../media.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

const FIELDS = ['filename', 'title', 'aiDescription'] as const

/** Where in a record an object names the file, and says a word of it. */
function findWords(value: unknown, media: Media, path: string[] = []): { path: string[]; field: string }[] {
  if (typeof value !== 'object' || value === null) return []
  const entries = Object.entries(value)
  const isAboutFile = entries.some(([, each]) => each === media.id || (Array.isArray(each) && each.includes(media.id)))
  return entries.flatMap(([name, each]) => {
    const here = [...path, name]
    const field = isAboutFile && each ? FIELDS.find((known) => media[known] === each) : undefined
    return field ? [{ path: here, field }] : findWords(each, media, here)
  })
}

function withWord<T>(value: T, [name, ...rest]: string[], change: (word: unknown) => unknown): T {
  if (name === undefined) return change(value) as T
  if (typeof value !== 'object' || value === null) return value
  const copy = (Array.isArray(value) ? [...(value as unknown[])] : { ...value }) as Fields
  copy[name] = withWord(copy[name], rest, change)
  return copy as T
}

export function hideWords(world: World, media: Media): HiddenWord[] {
  const hidden: HiddenWord[] = []
  for (const { table: name, id } of world.records.mentions(media.id)) {
    const table = world.records.table(name)
    const record = table.findAnyones(id)
    if (!record || name === 'media') continue
    const words = findWords(record, media)
    if (!words.length) continue
    table.update(
      record,
      words.reduce((changed, { path }) => withWord(changed, path, () => ''), record),
    )
    hidden.push(...words.map((word) => ({ table: name, id, ...word })))
  }
  return hidden
}

export function showWords(world: World, { userId, id }: Media): void {
  const media = allMediaOf(world).find(userId, id) as (Media & Fields) | undefined
  for (const word of media?.hiddenWords ?? []) {
    const table = world.records.table(word.table)
    const record = table.findAnyones(word.id)
    // What was written there meanwhile stays.
    if (record)
      table.update(
        record,
        withWord(record, word.path, (now) => now || media![word.field]),
      )
  }
  if (media) allMediaOf(world).update(media, { hiddenWords: undefined })
}

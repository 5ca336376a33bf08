/**
 * Messages, proposals and cards contain the names and descriptions of files and web pages. While a file or page is
 * private, these texts are removed, and afterwards they are restored.
 */
import type { HiddenWord } from '../media.ts'
import type { Fields, Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

const FIELDS = ['filename', 'title', 'description', 'aiDescription'] as const

type Named = Stored & { hiddenWords?: HiddenWord[] } & Partial<Record<(typeof FIELDS)[number], unknown>>

/**
 * Finds the fields of a record that contain the name or description of `thing`, which is a file or web page. Only
 * objects that also contain its id are searched, because other texts may be the same by chance.
 */
function findWords(value: unknown, thing: Named, path: string[] = []): { path: string[]; field: string }[] {
  if (typeof value !== 'object' || value === null) return []
  const entries = Object.entries(value)
  const isAboutFile = entries.some(([, each]) => each === thing.id || (Array.isArray(each) && each.includes(thing.id)))
  // The card of a web page, or a reference in a message, may still have a name from before the page or file was renamed.
  // That name is hidden, too.
  const { type, token, fileId, filename } = value as Fields
  const isCopy = (type === 'webpage' && token === thing.id) || (filename !== undefined && fileId === thing.id)
  return entries.flatMap(([name, each]) => {
    const here = [...path, name]
    const field =
      isAboutFile && each ? FIELDS.find((known) => thing[known] === each || (isCopy && known === name)) : undefined
    return field ? [{ path: here, field }] : findWords(each, thing, here)
  })
}

function withValueAt<T>(value: T, [name, ...rest]: string[], change: (word: unknown) => unknown): T {
  if (name === undefined) return change(value) as T
  if (typeof value !== 'object' || value === null) return value
  const copy = (Array.isArray(value) ? [...(value as unknown[])] : { ...value }) as Fields
  copy[name] = withValueAt(copy[name], rest, change)
  return copy as T
}

/**
 * Removes the name and descriptions of `thing` from all records that mention it, and returns where they were. The table
 * `own` contains `thing` itself and isn't changed.
 */
export function hideWords(world: World, thing: Named, own = 'media'): HiddenWord[] {
  const hidden: HiddenWord[] = []
  for (const { table: name, id } of world.records.mentions(thing.id)) {
    const table = world.records.table(name)
    const record = table.findOfAnyUser(id)
    if (!record || name === 'media' || name === own) continue
    const words = findWords(record, thing)
    if (!words.length) continue
    table.update(
      record,
      words.reduce((changed, { path }) => withValueAt(changed, path, () => ''), record),
    )
    hidden.push(...words.map((word) => ({ table: name, id, ...word })))
  }
  return hidden
}

export function showWords(world: World, { userId, id }: Stored, own = 'media'): void {
  const things = world.records.table<Omit<Named, keyof Stored>>(own)
  const thing = things.find(userId, id)
  for (const word of thing?.hiddenWords ?? []) {
    const table = world.records.table(word.table)
    const record = table.findOfAnyUser(word.id)
    // If the field has got a new text meanwhile, the new text is kept.
    if (record)
      table.update(
        record,
        withValueAt(record, word.path, (now) => now || thing![word.field as keyof Named]),
      )
  }
  if (thing) things.update(thing, { hiddenWords: undefined })
}

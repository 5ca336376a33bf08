/** What a file is made from, as markdown: the requests, the user's records, and the attached files. */
import type { Media } from '../media.ts'
import { isReadable, readDocument } from '../media/readDocument.ts'
import { dayText } from '../userClock.ts'
import type { World } from '../World.ts'
import type { OwnRecords } from './ownRecords.ts'

export interface Material extends OwnRecords {
  /** The requests of all rounds, oldest first, and the user's answers to questions. */
  requests: readonly string[]
  sent: { name: string; text: string }[]
}

export type Readable = Pick<Media, 'userId' | 'id' | 'filename' | 'mimeType' | 'size'>

/** How many characters of a file are kept in memory. No prompt or document quotes more. */
const MAX_CHARACTERS = 20_000
/** The beginning of a text as a string of its own: the result of `slice` alone would keep the whole text in memory. */
const beginOf = (text: string) => Buffer.from(text.slice(0, MAX_CHARACTERS), 'utf16le').toString('utf16le')

/**
 * Reads the files one after the other. A small Word document can unpack to many megabytes, so several at once could
 * fill the memory. For pictures and other files without text, `text` is empty.
 */
export async function readTexts(world: World, files: readonly Readable[]): Promise<Material['sent']> {
  const texts: Material['sent'] = []
  for (const file of files) {
    const text = isReadable(file) ? await readDocument(world, file) : ''
    texts.push({ name: file.filename, text: beginOf(text) })
  }
  return texts
}

export const requestsText = ({ requests }: Pick<Material, 'requests'>): string =>
  requests.map((request, at) => `${at ? '补充' : '需求'}：${request}`).join('\n\n')

/** For example "3 篇日记、2 件待办". */
export const countRecords = ({ sections }: OwnRecords): string =>
  sections.map(({ label, unit, entries }) => `${entries.length} ${unit}${label}`).join('、')

/** Tells the user which records were used, and which ones the task's permissions excluded. */
export function remarksOn(records: OwnRecords, used = '引用'): string[] {
  const found = countRecords(records)
  const { closed } = records
  return [
    ...(found ? [`${used}了 ${found}。`] : records.isAskedFor ? [`没有找到可以${used}的记录。`] : []),
    ...records.sections.flatMap(({ label, unit, missing }) =>
      missing ? `更早的 ${missing} ${unit}${label}放不下，没有带上。` : [],
    ),
    ...(closed.length ? [`这个任务的权限里关闭了「${closed.join('」「')}」，所以没有读取，也没有引用。`] : []),
  ]
}

/** A date with its year, such as 2026年3月5日, because a record may be years old. */
export const dateText = (day: string): string => `${day.slice(0, 4)}年${dayText(day)}`

export function materialText(material: Material): string {
  const { sections, sent } = material
  const quote = (text: string) => text.trim().replace(/^/gm, '> ')
  return [
    ...remarksOn(material),
    // Attached files come first, because the request is mostly about them, and a text that is too long is cut at the end.
    ...(sent.length ? ['## 参考素材'] : []),
    ...sent.flatMap(({ name, text }) => [`- ${name}`, ...(text ? [quote(text)] : [])]),
    ...sections.flatMap(({ label, entries }) => [
      `## ${label}`,
      ...entries.flatMap(({ day, text }) => [`**${dateText(day)}**`, quote(text)]),
    ]),
  ].join('\n\n')
}

/** What a file is made from, told in markdown: the requests, the user's records, and the files that were sent along. */
import type { Media } from '../media.ts'
import { isReadable, readDocument } from '../media/readDocument.ts'
import { dayText } from '../userClock.ts'
import type { World } from '../World.ts'
import type { OwnRecords } from './ownRecords.ts'

export interface Material extends OwnRecords {
  /** Those of all rounds, the first one first, and what the user has answered. */
  requests: readonly string[]
  sent: { name: string; text: string }[]
}

export type Readable = Pick<Media, 'userId' | 'id' | 'filename' | 'mimeType' | 'size'>

/** More than is ever told of one file. */
const MOST_LETTERS = 20_000
/** A part of a text alone would keep the whole of it in the memory. */
const beginOf = (text: string) => Buffer.from(text.slice(0, MOST_LETTERS), 'utf16le').toString('utf16le')

/** A picture and the like has no text. One after the other: a Word document of ten kilobytes may hold ten megabytes. */
export async function readTexts(world: World, files: readonly Readable[]): Promise<Material['sent']> {
  const texts: Material['sent'] = []
  for (const file of files) {
    const text = isReadable(file) ? await readDocument(world, file) : ''
    texts.push({ name: file.filename, text: beginOf(text) })
  }
  return texts
}

export const tellRequests = ({ requests }: Pick<Material, 'requests'>): string =>
  requests.map((request, at) => `${at ? '补充' : '需求'}：${request}`).join('\n\n')

/** "3 篇日记、2 件待办" */
export const countRecords = ({ sections }: OwnRecords): string =>
  sections.map(({ label, unit, entries }) => `${entries.length} ${unit}${label}`).join('、')

/** The records that were found, and those that were kept from the task. */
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

/** 2026年3月5日: a record may be years old. */
export const dateText = (day: string): string => `${day.slice(0, 4)}年${dayText(day)}`

export function tellMaterial(material: Material): string {
  const { sections, sent } = material
  const quote = (text: string) => text.trim().replace(/^/gm, '> ')
  return [
    ...remarksOn(material),
    // Of too much the end is left out, and what was sent is what the request is about.
    ...(sent.length ? ['## 参考素材'] : []),
    ...sent.flatMap(({ name, text }) => [`- ${name}`, ...(text ? [quote(text)] : [])]),
    ...sections.flatMap(({ label, entries }) => [
      `## ${label}`,
      ...entries.flatMap(({ day, text }) => [`**${dateText(day)}**`, quote(text)]),
    ]),
  ].join('\n\n')
}

/** The file that a round makes: a text, a page or a table out of the user's own records. */
import { remainingMedia } from '../media.ts'
import { MOST_LETTERS } from '../model/cutAt.ts'
import { picturesAsLinks } from '../model/marks.ts'
import { tellSkillsFor } from '../plugins/followSkills.ts'
import { isReadable, readDocument } from '../readDocument.ts'
import { tellToday } from '../userClock.ts'
import type { World } from '../World.ts'
import { doing, type Step } from './course.ts'
import { filesSentTo, findThread, type Job } from './jobs.ts'
import { lookUp, type LookedUp } from './lookUp.ts'
import { readOwnRecords, type OwnRecords } from './ownRecords.ts'
import type { JobPermissions } from './permissions.ts'
import { requestsOf } from './rounds.ts'
import { writeFile, type Written } from './writeFile.ts'

export interface Result {
  filename: string
  mimeType: string
  type: string
  bytes: Uint8Array
  /** The agent's words about it. */
  summary: string
  width?: number
  height?: number
  duration?: number
}

interface Material extends OwnRecords {
  title: string
  /** Those of all rounds, the first one first, and what the user has answered. */
  requests: string[]
  sent: { name: string; text: string }[]
}

const MOST_QUOTED = 4000

interface Kind {
  write: (material: Material) => string
  extension: string
  mimeType: string
  /** Without the mark at its head, spreadsheets take the file for another encoding. */
  mark?: string
}
const TEXT: Kind = { write: asText, extension: 'md', mimeType: 'text/markdown' }
const PAGE: Kind = { write: asPage, extension: 'html', mimeType: 'text/html' }
const TABLE: Kind = { write: asTable, extension: 'csv', mimeType: 'text/csv', mark: '\ufeff' }

/** A model also follows the skills 演示文稿 and 数据报告, which make no plain text. */
export const wantsPage = ({ model }: World, request: string): boolean =>
  /html|网页|页面|落地页/i.test(request) || (!!model && /幻灯片|演示文稿|ppt|图表|数据报告/i.test(request))

const requestsFor = (world: World, job: Job): string[] => requestsOf(findThread(world, job.userId, job.id), job)

const recordsFor = (world: World, job: Job, permissions: JobPermissions): OwnRecords =>
  readOwnRecords(world, job.userId, requestsFor(world, job).join('\n'), permissions, world.model && MOST_LETTERS / 2)

export function stepsOfDocument(world: World, job: Job, permissions: JobPermissions): Step[] {
  const found = countRecords(recordsFor(world, job, permissions))
  const sent = remainingMedia(world, job.userId, filesSentTo(world, job)).filter(isReadable)
  return [
    ...(found ? [doing(`读 ${found}`, 'read_records', 'other')] : []),
    ...sent.map(({ filename }) => doing(`读「${filename}」`, 'read_file', 'read')),
    world.web ? doing('想想要查什么', 'todo_write', 'plan') : doing('动笔写', 'write_file'),
  ]
}

/** A new file is called what it calls itself: the task's title is only the beginning of the request. */
const HEADING = /<title>([^<]+)<\/title>|^# (.+)$/m

export async function makeDocument(world: World, job: Job, stopped: AbortSignal): Promise<Result | string> {
  const { userId, title } = job
  const { model } = world
  const requests = requestsFor(world, job)
  const records = recordsFor(world, job, job.course!.permissions)
  const sent = await readTexts(world, userId, filesSentTo(world, job))
  const material = { title, requests, sent, ...records }
  // The last message that names a kind decides.
  const named = requests.flatMap((request) =>
    wantsPage(world, request) ? PAGE : /表格|csv|excel/i.test(request) ? TABLE : [],
  )
  const { write, extension, mimeType, mark = '' } = named.at(-1) ?? TEXT
  const looked = await lookUp(world, job, tellRequests(material), stopped)
  const order = model && (await orderFor(world, job, fileName(title, extension), material, looked))
  const { text = '', said }: Written = order ? await writeFile(model, order, stopped) : { text: write(material) }
  if (said) return said
  const heading = order && HEADING.exec(text)?.slice(1).find(Boolean)
  const filename = order?.draft ? order.name : fileName(heading || title, extension)
  return {
    filename,
    mimeType,
    type: 'file',
    bytes: new TextEncoder().encode(mark + (looked.told ? withoutFetching(text, extension) : text)),
    summary: [
      `写好了：${filename}`,
      ...remarksOn(material, model && '参考'),
      ...looked.remarks,
      ...(model ? [] : ['没有模型代笔，只整理了记录。']),
    ].join('\n\n'),
  }
}

const POLICY = `<meta http-equiv="Content-Security-Policy" content="default-src 'unsafe-inline' data:">`

/** A page that was read could have the model write records into an address that is fetched unasked. */
const withoutFetching = (text: string, extension: string): string =>
  extension === 'html'
    ? text.replaceAll(POLICY, '').replace(/^(?:\s*<!doctype[^>]*>)?/i, (start) => start + POLICY)
    : picturesAsLinks(text)

const NAMING_SOURCES =
  '用到资料里的网页，就在结尾的「来源」里列出它的标题和链接。没有查到的事，照实写没有查到，不凭印象补。'

/** A file of this kind is changed, as the round before has left it; any other still tells what to write. */
async function orderFor(world: World, job: Job, name: string, material: Material, { told }: LookedUp) {
  const { userId, baseFileIds = [] } = job
  const before = (await readTexts(world, userId, baseFileIds)).find(({ text }) => text)
  const isSameKind = before?.name.split('.').at(-1) === name.split('.').at(-1)
  const other = before && !isSameKind ? `「${before.name}」：\n\n${before.text}\n\n` : ''
  return {
    name: isSameKind ? before!.name : name,
    today: tellToday(world, userId),
    skills: [told && NAMING_SOURCES, tellSkillsFor(world, job)].filter(Boolean).join('\n\n'),
    requests: tellRequests(material),
    draft: isSameKind ? before?.text : undefined,
    material: [told, other + tellMaterial(material)].filter(Boolean).join('\n\n'),
  }
}

const readTexts = (world: World, userId: string, fileIds: readonly string[]) =>
  Promise.all(
    remainingMedia(world, userId, fileIds).map(async (file) => {
      const text = isReadable(file) ? await readDocument(world, file.id, file.filename) : ''
      // A model has bounds of its own, and must not lose the end of a text that it changes.
      return { name: file.filename, text: world.model ? text : text.slice(0, MOST_QUOTED) }
    }),
  )

export const fileName = (title: string, extension: string): string =>
  `${title.replace(/[\\/:*?"<>|\s…]+/g, ' ').trim() || '任务结果'}.${extension}`

/** "3 篇日记、2 件待办" */
const countRecords = ({ sections }: OwnRecords): string =>
  sections
    .filter(({ entries }) => entries.length)
    .map(({ label, unit, entries }) => `${entries.length} ${unit}${label}`)
    .join('、')

/** The records that were found, and those that were kept from the task. */
function remarksOn(records: OwnRecords, used = '引用'): string[] {
  const found = countRecords(records)
  const { closed } = records
  return [
    found ? `${used}了 ${found}。` : `没有找到可以${used}的记录。`,
    ...(closed.length ? [`这个任务的权限里关闭了「${closed.join('」「')}」，所以没有读取，也没有引用。`] : []),
  ]
}

const dayText = (day: string) => `${Number(day.slice(5, 7))}月${Number(day.slice(8))}日`

function asText(material: Material): string {
  return [`# ${material.title}`, tellRequests(material), tellMaterial(material), ''].join('\n\n')
}

const tellRequests = ({ requests }: Material): string =>
  requests.map((request, at) => `${at ? '补充' : '需求'}：${request}`).join('\n\n')

function tellMaterial(material: Material): string {
  const { sections, sent } = material
  const quote = (text: string) => text.trim().replace(/^/gm, '> ')
  return [
    ...remarksOn(material),
    // Of too much the end is left out, and what was sent is what the request is about.
    ...(sent.length
      ? ['## 参考素材', ...sent.flatMap(({ name, text }) => [`- ${name}`, ...(text ? [quote(text)] : [])])]
      : []),
    ...sections
      .filter(({ entries }) => entries.length)
      .flatMap(({ label, entries }) => [
        `## ${label}`,
        ...entries.flatMap(({ day, text }) => [`**${dayText(day)}**`, quote(text)]),
      ]),
  ].join('\n\n')
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
export const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (letter) => ENTITIES[letter]!)

const STYLE = `body{max-width:40rem;margin:0 auto;padding:3rem 1.25rem;font:16px/1.8 sans-serif;color:#26313f;background:#f7f5f0}
h1{font-size:1.75rem}h2{margin-top:2.5rem;font-size:1.125rem}time{color:#6b7482;font-size:.875rem}
blockquote{margin:.25rem 0 1.25rem;white-space:pre-wrap;font-family:serif}`

function asPage(material: Material): string {
  const { title, sections, sent } = material
  const blocks = sections
    .filter(({ entries }) => entries.length)
    .map(({ label, entries }) => {
      const quotes = entries.map(
        ({ day, text }) =>
          `<time datetime="${day}">${dayText(day)}</time><blockquote>${escapeHtml(text.trim())}</blockquote>`,
      )
      return `<section><h2>${label}</h2>${quotes.join('')}</section>`
    })
  const files = sent.map(({ name, text }) => `<h3>${escapeHtml(name)}</h3><blockquote>${escapeHtml(text)}</blockquote>`)
  return `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title><style>${STYLE}</style>
<h1>${escapeHtml(title)}</h1>${remarksOn(material)
    .map((remark) => `<p>${escapeHtml(remark)}</p>`)
    .join('')}${blocks.join('')}${files.length ? `<section><h2>参考素材</h2>${files.join('')}</section>` : ''}</html>`
}

function asTable(material: Material): string {
  const rows = material.sections.flatMap(({ label, entries }) =>
    entries.map(({ day, text }) => [label, day, text.trim()]),
  )
  const notes = material.closed.map((label) => [label, '', '这个任务的权限里关闭了它，没有读取'])
  const cell = (text: string) => `"${text.replaceAll('"', '""')}"`
  return `${[['类别', '日期', '内容'], ...rows, ...notes].map((row) => row.map(cell).join(',')).join('\r\n')}\r\n`
}

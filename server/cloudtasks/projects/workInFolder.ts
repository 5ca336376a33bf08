/**
 * The work of a turn in its project's folder: it writes a file, or changes the one that the request is about, and says
 * which. `#files 3000` in a request also fills a folder with so many pictures.
 */
import { Refusal } from '../../answers.ts'
import { paint } from '../../assistant/drawPicture.ts'
import { remainingMedia } from '../../media.ts'
import { tellSkillsFor } from '../../plugins/followSkills.ts'
import { isReadable, readDocument } from '../../readDocument.ts'
import { tellToday } from '../../userClock.ts'
import { findNamed } from '../../wishes/ways/findNamed.ts'
import type { World } from '../../World.ts'
import { doing, type Step } from '../course.ts'
import type { Job } from '../jobs.ts'
import { escapeHtml, fileName, wantsPage } from '../result.ts'
import { requestsIn } from '../rounds.ts'
import { writeFile } from '../writeFile.ts'
import { folderOf, writeFiles, type FolderFile, type Written } from './folder.ts'

const MOST_PICTURES = 10_000
const PICTURES = '素材'

export function stepsInFolder(world: World, turn: Job): Step[] {
  const count = folderOf(world, turn.userId, turn.projectId ?? '')?.files.length
  return [
    ...(count ? [doing(`看项目里的 ${count} 个文件`, 'list_files', 'search')] : []),
    requestsIn(turn).length ? doing('动笔写', 'write_file') : doing('把文件放进项目', 'write_file'),
  ]
}

/** Gives back what the agent says of it. */
export async function workInFolder(world: World, turn: Job, stopped: AbortSignal): Promise<string> {
  const { id, userId, prompt = '', fileIds = [], conversationId = '' } = turn
  const place = { userId, projectId: turn.projectId ?? '' }
  const folder = folderOf(world, userId, place.projectId)
  if (folder?.lastTurn?.id === id) return folder.lastTurn.summary
  const sent = remainingMedia(world, userId, fileIds)
  const requests = requestsIn(turn)
  const made = requests.length ? await writeText(world, turn, requests, folder?.files ?? [], stopped) : undefined
  // Another conversation may have changed it while a model wrote.
  const files = folderOf(world, userId, place.projectId)?.files ?? []
  const written: Written[] = []
  const said: string[] = []

  for (const { id: mediaId, filename } of sent) {
    const bytes = await world.files.read(mediaId)
    if (bytes) written.push({ paths: [freePath(files, filename)], bytes })
  }
  if (written.length) said.push(`放进项目：${written.flatMap(({ paths }) => paths).join('、')}`)

  if (made?.said) said.push(made.said)
  else if (made) {
    const { known, name, text = '' } = made
    if (known && !files.some(({ object }) => object === known.object))
      throw new Refusal(409, `「${known.path}」刚在别的会话里改过，请再说一遍`, 'FILE_CHANGED')
    const path = known?.path ?? freePath(files, name)
    written.push({ paths: [path], bytes: new TextEncoder().encode(text), madeIn: conversationId })
    said.push(`${known ? '改好了' : '写好了'}：${path}`)
    const [, ...more] = requests
    if (more.length) said.push(`也照着做了：${more.join('；')}`)
    if (!world.model && requests.some((request) => text.includes(request)))
      said.push('没有模型代笔，写进去的是你的原话。')
  }
  const count = Math.min(Number(/#files (\d+)/.exec(prompt)?.[1] ?? 0), MOST_PICTURES)
  if (count) {
    const paths = Array.from({ length: count }, (_, at) => `${PICTURES}/img${at + 1}.png`)
    written.push({ paths, bytes: paint(8, 8, () => [161, 149, 216]) })
    said.push(`「${PICTURES}」里放了 ${count} 张图片`)
  }
  const summary = said.join('\n\n')
  await writeFiles(world, place, written, { id, summary })
  return summary
}

interface Made {
  /** The file that is changed. */
  known?: FolderFile
  name: string
  text?: string
  /** In place of a text. */
  said?: string
}

/** A new text, or the whole of the `known` one as it is to be. */
async function writeText(
  world: World,
  turn: Job,
  requests: readonly string[],
  files: readonly FolderFile[],
  stopped: AbortSignal,
): Promise<Made> {
  const { userId, fileIds = [], conversationId = '' } = turn
  const [request = '', ...more] = requests
  const known = findFile(files, request, conversationId, !!world.model)
  const draft = known && (await readDocument(world, known.object, known.path))
  const isHtml = wantsPage(world, request)
  const name = known?.path ?? fileName(topicOf(request), isHtml ? 'html' : 'md')
  if (!world.model)
    return { known, name, text: more.reduce(change, draft ? change(draft, request) : begin(request, isHtml)) }
  const sent = remainingMedia(world, userId, fileIds).map(({ id, filename, size }) => ({
    path: filename,
    object: id,
    size,
  }))
  const material = await tellFiles(world, [...files.filter((file) => file !== known), ...sent])
  const today = tellToday(world, userId)
  const skills = tellSkillsFor(world, turn)
  const order = { name, today, skills, requests: requests.join('\n\n补充：'), draft, material }
  const made = await writeFile(world.model, order, stopped)
  const isSame = made.text && made.text === draft?.trim()
  return { known, name, ...(isSame ? { said: `「${name}」里没有找到要改的，没有动它。` } : made) }
}

const MOST_NAMED = 100
const MOST_BYTES = 100_000

/** Their names, and the words of those that are short texts; the latest one first. */
async function tellFiles(
  world: World,
  files: readonly Pick<FolderFile, 'path' | 'size' | 'object'>[],
): Promise<string> {
  const latest = files.slice(-MOST_NAMED).reverse()
  const texts = latest.filter(
    ({ path, size }) => size < MOST_BYTES && isReadable({ filename: path, mimeType: '', size }),
  )
  const told = texts.map(async ({ path, object }) => `### ${path}\n\n${await readDocument(world, object, path)}`)
  return [latest.map(({ path }) => `- ${path}`).join('\n'), ...(await Promise.all(told))].join('\n\n')
}

/** The one that the request names; else what the conversation wrote last, unless something new is wanted. */
function findFile(
  files: readonly FolderFile[],
  request: string,
  conversationId: string,
  isLoose: boolean,
): FolderFile | undefined {
  if (/^(请|帮我|再|另)*(写|做|新建|生成|画|列)/.test(request)) return undefined
  const texts = files.filter(({ path }) => /\.(md|html)$/.test(path))
  const stems = texts.map((file) => ({ file, name: file.path.replace(/^.*\/|\.\w+$/g, '') }))
  // 介绍里加一句 is said of 读书会的介绍.html.
  const named = stems.find(({ name }) => request.includes(name)) ?? (isLoose ? findNamed(stems, request) : undefined)
  return named?.file ?? texts.filter(({ madeIn }) => madeIn === conversationId).at(-1)
}

function freePath(files: readonly FolderFile[], name: string): string {
  const [, stem = name, extension = ''] = /^(.+?)(\.\w+)?$/.exec(name.replace(/[\\/]/g, ' ')) ?? []
  const isTaken = (path: string) => files.some((file) => file.path === path)
  let path = stem + extension
  for (let number = 2; isTaken(path); number += 1) path = `${stem} ${number}${extension}`
  return path
}

const ASKING =
  /^(请|帮我|再|另)*(写|做|新建|生成|画|列)?(出(?![差版]))?((一|两|几)?(页(?!面)|份|个(?!人(?!物)|性)|篇|张|段(?!落)|封(?!面)))?/

/** "写一页活动介绍" is about "活动介绍". */
function topicOf(request: string): string {
  const [line = ''] = request.split(/[\n，。,]/)
  return line.replace(ASKING, '').slice(0, 24) || line
}

const begin = (request: string, isHtml: boolean): string =>
  isHtml
    ? `<!doctype html>\n<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(topicOf(request))}</title>\n<h1>${escapeHtml(topicOf(request))}</h1>\n<p>${escapeHtml(request)}</p>\n`
    : `# ${topicOf(request)}\n\n${request}\n`

const HEADINGS = [/(?<=^# ).+$/m, /(?<=<h1>).*?(?=<\/h1>)/]

/** The heading is really changed; any other wish is added at the end. */
function change(text: string, wish: string): string {
  const heading = HEADINGS.find((each) => each.test(text))
  const isHtml = text.startsWith('<')
  const [, title] = /标题(?:改成|改为|换成)[「“"]?(.+?)[」”"]?$/.exec(wish) ?? []
  if (heading && title) return text.replace(heading, () => (isHtml ? escapeHtml(title) : title))
  if (heading && /标题.*短/.test(wish))
    return text.replace(heading, (known) => known.slice(0, Math.ceil(known.length / 2)))
  return `${text}${isHtml ? `<p>${escapeHtml(wish)}</p>` : `\n${wish}`}\n`
}

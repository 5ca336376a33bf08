/**
 * Carries out a user's request in the folder of a project: writes a new file, or changes an existing one. For tests,
 * `#files 3000` in a request also adds that many pictures.
 */
import { ApiError, badRequest } from '../../http/errors.ts'
import { findByName } from '../../intents/handlers/findByName.ts'
import { remainingMedia } from '../../media.ts'
import { readDocument } from '../../media/readDocument.ts'
import { paint } from '../../scenes/drawPicture.ts'
import type { World } from '../../World.ts'
import { composeText } from '../composeText.ts'
import { fileKindOf, fileName, PAGE, requestedFileKind, TEXT, withoutExternalResources } from '../fileKinds.ts'
import type { Job } from '../jobs.ts'
import { readTexts, requestsText, type Readable } from '../material.ts'
import { createStep, type Step } from '../roundPlan.ts'
import { requestsOfRound } from '../rounds.ts'
import { folderOf, writeFiles, type FolderFile, type Written } from './folder.ts'
import { changeText, createText, topicOf } from './textsWithoutModel.ts'

const MAX_PICTURES = 10_000
const PICTURES = '素材'

export function stepsInFolder(world: World, turn: Job): Step[] {
  const count = folderOf(world, turn.userId, turn.projectId ?? '')?.files.length
  return [
    ...(count ? [createStep(`看项目里的 ${count} 个文件`, 'list_files', 'search')] : []),
    requestsOfRound(world, turn).length
      ? createStep('动笔写', 'write_file')
      : createStep('把文件放进项目', 'write_file'),
  ]
}

/** Returns the agent's final message. */
export async function workInFolder(world: World, turn: Job, stopped: AbortSignal): Promise<string> {
  const { id, userId, prompt = '', fileIds = [], conversationId = '' } = turn
  const place = { userId, projectId: turn.projectId ?? '' }
  const folder = folderOf(world, userId, place.projectId)
  if (folder?.lastTurn?.id === id) return folder.lastTurn.summary
  const sent = remainingMedia(world, userId, fileIds)
  const requests = requestsOfRound(world, turn)
  const made = requests.length ? await writeText(world, turn, folder?.files ?? [], stopped) : undefined
  // The folder is read again: another conversation may have changed the folder while the model was writing.
  const files = folderOf(world, userId, place.projectId)?.files ?? []
  const written: Written[] = []
  const said: string[] = []
  // Two photos from a phone may have the same name: the second one gets a number.
  const pathFor = (name: string) =>
    freePath([...files.map(({ path }) => path), ...written.flatMap(({ paths }) => paths)], name)

  for (const { id: mediaId, filename } of sent)
    if ((await world.files.size(mediaId)) !== undefined)
      written.push({ paths: [pathFor(filename)], bytes: piecesOf(world, mediaId) })
  if (written.length) said.push(`放进项目：${written.flatMap(({ paths }) => paths).join('、')}`)

  if (made?.said) said.push(made.said)
  else if (made) {
    const { known, name, text = '' } = made
    if (known && !files.some(({ object }) => object === known.object))
      throw new ApiError(409, `「${known.path}」刚在别的会话里改过，请再说一遍`, 'FILE_CHANGED')
    const path = known?.path ?? pathFor(name)
    written.push({
      paths: [path],
      bytes: new TextEncoder().encode((fileKindOf(path).mark ?? '') + text),
      madeIn: conversationId,
    })
    said.push(`${known ? '改好了' : '写好了'}：${path}`)
    const [, ...more] = requests
    if (more.length) said.push(`也照着做了：${more.join('；')}`)
    if (!world.model && requests.some((request) => text.includes(request)))
      said.push('没有模型代笔，写进去的是你的原话。')
  }
  const [, number = 0] = (world.playsScenes && /#files (\d+)/.exec(prompt)) || []
  const count = Math.min(Number(number), MAX_PICTURES)
  if (count) {
    const paths = Array.from({ length: count }, (_, at) => `${PICTURES}/img${at + 1}.png`)
    written.push({ paths, bytes: paint(8, 8, () => [161, 149, 216]) })
    said.push(`「${PICTURES}」里放了 ${count} 张图片`)
  }
  const summary = said.join('\n\n')
  await writeFiles(world, place, written, { id, summary })
  return summary
}

/** Opens an attached file only when `writeFiles` copies it, and streams it: a long video doesn't fit into memory. */
async function* piecesOf(world: World, id: string) {
  yield* world.files.stream(id)
}

interface Made {
  /** The existing file that is changed. */
  known?: FolderFile
  name: string
  text?: string
  /** An answer of the model, which is sent instead of writing a file. */
  said?: string
}

/** Writes the text of a new file, or the complete new text of the file that is changed (`known`). */
async function writeText(world: World, turn: Job, files: readonly FolderFile[], stopped: AbortSignal): Promise<Made> {
  const { userId, fileIds = [], conversationId = '' } = turn
  const requests = requestsOfRound(world, turn)
  const [request = '', ...more] = requests
  const found = findFile(files, request, conversationId, !!world.model)
  const named = requestedFileKind(world, request)
  // 行程里加一个表格 asks for a change in a text, not for a table file. Without a model no table file can be made at
  // all.
  const wanted = named === PAGE || (world.model && !(found && /里.{0,50}[加插添补]/.test(request))) ? named : undefined
  const kind = wanted ?? (found ? fileKindOf(found.path) : TEXT)
  // If another kind of file is wanted, as in 把时间表做成网页, a new file is made and 时间表.md stays unchanged.
  const known = found && fileKindOf(found.path) === kind ? found : undefined
  const draft = known && (await readDocument(world, { userId, id: known.object, filename: known.path }))
  const name = known?.path ?? fileName(found ? stemOf(found) : topicOf(request), kind)
  if (!world.model) {
    if (found && !known) throw badRequest('没有接上模型，我还不会把它做成另一种文件')
    const text = draft ? changeText(draft, request) : createText(request, kind)
    return { known, name, text: more.reduce(changeText, text) }
  }
  const others = files
    .filter((file) => file !== known)
    .map(({ path, object, size }) => ({ userId, id: object, filename: path, mimeType: '', size }))
  const material = await filesText(world, [...others, ...remainingMedia(world, userId, fileIds)])
  const task = { name, requests: requestsText({ requests }), draft, material }
  const { text, said } = await composeText(world, world.model, turn, task, stopped)
  if (text === undefined) return { known, name, said }
  // A web page that lacks the policy against external resources was made by the user. It may need such resources, so no
  // policy is added.
  const isOwnPage = kind === PAGE && draft && withoutExternalResources(draft, kind) !== draft
  const written = isOwnPage ? text : withoutExternalResources(text, kind, draft)
  const isSame = written === draft?.trim()
  return { known, name, ...(isSame ? { said: `「${name}」里没有找到要改的，没有动它。` } : { text: written }) }
}

const MAX_LISTED_FILES = 100
const MAX_BYTES = 100_000

/** Describes the files for the model: the names of all, and the text of short ones, latest first. */
async function filesText(world: World, files: readonly Readable[]): Promise<string> {
  const latest = files.slice(-MAX_LISTED_FILES).reverse()
  const texts = await readTexts(
    world,
    latest.filter(({ size }) => size < MAX_BYTES),
  )
  const told = texts.flatMap(({ name, text }) => (text ? `### ${name}\n\n${text}` : []))
  return [latest.map(({ filename }) => `- ${filename}`).join('\n'), ...told].join('\n\n')
}

const stemOf = ({ path }: FolderFile): string => path.replace(/^.*\/|\.\w+$/g, '')

/**
 * Returns the file that the request is about: one that it names, or else the one that this conversation wrote last.
 * Returns nothing if the request asks for something new.
 */
function findFile(
  files: readonly FolderFile[],
  request: string,
  conversationId: string,
  isLoose: boolean,
): FolderFile | undefined {
  if (/^(请|帮我|再|另)*(写|做(?!成)|新建|生成|画|列)/.test(request)) return undefined
  const texts = files.filter(({ path }) => (isLoose ? /\.(md|html|csv)$/ : /\.(md|html)$/).test(path))
  const stems = texts.map((file) => ({ file, name: stemOf(file) }))
  // With a model, a part of the name is enough: 介绍里加一句 means 读书会的介绍.html.
  const named = stems.find(({ name }) => request.includes(name)) ?? (isLoose ? findByName(stems, request) : undefined)
  return named?.file ?? texts.filter(({ madeIn }) => madeIn === conversationId).at(-1)
}

function freePath(taken: readonly string[], name: string): string {
  const [, stem = name, extension = ''] = /^(.+?)(\.\w+)?$/.exec(name.replace(/[\\/]/g, ' ')) ?? []
  let path = stem + extension
  for (let number = 2; taken.includes(path); number += 1) path = `${stem} ${number}${extension}`
  return path
}

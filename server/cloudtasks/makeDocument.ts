/** Makes the file of a round: a model writes it, or else the user's own records are put together. */
import { remainingMedia } from '../media.ts'
import { MOST_LETTERS } from '../model/cutAt.ts'
import { picturesAsLinks } from '../model/marks.ts'
import { isReadable, readDocument } from '../readDocument.ts'
import type { World } from '../World.ts'
import { doing, type Step } from './course.ts'
import { fileName, kindOf, kindWanted, PAGE, type FileKind } from './fileKinds.ts'
import { filesSentTo, findThread, type Job } from './jobs.ts'
import { lookUp } from './lookUp.ts'
import { countRecords, remarksOn, tellMaterial, tellRequests } from './material.ts'
import { readOwnRecords, type OwnRecords } from './ownRecords.ts'
import type { JobPermissions } from './permissions.ts'
import type { Result } from './Result.ts'
import { requestsOf } from './rounds.ts'
import { writeFile } from './writeFile.ts'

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

export async function makeDocument(world: World, job: Job, stopped: AbortSignal): Promise<Result | string> {
  const { userId, title, baseFileIds = [] } = job
  const { model } = world
  const requests = requestsFor(world, job)
  const sent = await readTexts(world, userId, filesSentTo(world, job))
  const material = { requests, sent, ...recordsFor(world, job, job.course!.permissions) }
  const kind = kindWanted(world, requests)
  const resultOf = (filename: string, text: string, remarks: string[]): Result => ({
    filename,
    mimeType: kind.mimeType,
    type: 'file',
    bytes: new TextEncoder().encode((kind.mark ?? '') + text),
    summary: [`写好了：${filename}`, ...remarks].join('\n\n'),
  })
  if (!model) {
    const remarks = [...remarksOn(material), '没有模型代笔，只整理了记录。']
    return resultOf(fileName(title, kind), kind.compile(title, material), remarks)
  }

  const looked = await lookUp(world, model, job, tellRequests(material), stopped)
  const before = (await readTexts(world, userId, baseFileIds)).find(({ text }) => text)
  // A file of this kind is changed, as the round before has left it; any other still tells what to write.
  const draft = before && kindOf(before.name) === kind ? before : undefined
  const other = before && !draft ? `「${before.name}」：\n\n${before.text}` : ''
  const order = {
    name: draft?.name ?? fileName(title, kind),
    rules: looked.told && NAMING_SOURCES,
    requests: tellRequests(material),
    draft: draft?.text,
    material: [looked.told, other, tellMaterial(material)].filter(Boolean).join('\n\n'),
  }
  const { text, said } = await writeFile(world, model, job, order, stopped)
  if (text === undefined) return said
  const heading = HEADING.exec(text)?.slice(1).find(Boolean)
  const filename = draft?.name ?? fileName(heading ?? title, kind)
  const remarks = [...remarksOn(material, '参考'), ...looked.remarks]
  return resultOf(filename, withoutFetching(text, kind), remarks)
}

const NAMING_SOURCES = '用到资料里的网页，就在结尾的「来源」里列出它的标题和链接。'

/** A new file is called what it calls itself: the task's title is only the beginning of the request. */
const HEADING = /<title>([^<]+)<\/title>|^# (.+)$/m

const POLICY = `<meta http-equiv="Content-Security-Policy" content="default-src 'unsafe-inline' data:">`

/** What was sent along or read could have the model write records into an address that is fetched unasked. */
const withoutFetching = (text: string, kind: FileKind): string =>
  kind === PAGE
    ? text.replaceAll(POLICY, '').replace(/^(?:\s*<!doctype[^>]*>)?/i, (start) => start + POLICY)
    : picturesAsLinks(text)

const MOST_QUOTED = 4000

const readTexts = (world: World, userId: string, fileIds: readonly string[]) =>
  Promise.all(
    remainingMedia(world, userId, fileIds).map(async (file) => {
      const text = isReadable(file) ? await readDocument(world, file.id, file.filename) : ''
      // A model has bounds of its own, and must not lose the end of a text that it changes.
      return { name: file.filename, text: world.model ? text : text.slice(0, MOST_QUOTED) }
    }),
  )

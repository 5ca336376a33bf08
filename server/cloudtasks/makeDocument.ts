/**
 * Makes the file of a cloud task's round: a model writes it, or without a model it is compiled from the user's own
 * records.
 */
import { badRequest } from '../http/errors.ts'
import { remainingMedia } from '../media.ts'
import { isReadable } from '../media/readDocument.ts'
import { messagesOf } from '../messages.ts'
import { MAX_CHARACTERS, truncate } from '../model/truncate.ts'
import type { World } from '../World.ts'
import { askUser, remarksOnAssumptions } from './askUser.ts'
import { composeText } from './composeText.ts'
import { fileKindOf, fileName, requestedFileKind, TEXT, withoutExternalResources } from './fileKinds.ts'
import { filesSentTo, findThread, type Job } from './jobs.ts'
import { countRecords, materialText, readTexts, remarksOn, requestsText } from './material.ts'
import { readOwnRecords } from './ownRecords.ts'
import type { JobPermissions } from './permissions.ts'
import { MAX_WEB_CHARACTERS, researchOnWeb } from './researchOnWeb.ts'
import type { ResultFile } from './ResultFile.ts'
import { answersGiven, createStep, type Step } from './roundPlan.ts'
import { requestsUpTo } from './rounds.ts'

/**
 * Collects what the file is made from: the requests, the attached files and the user's records. The length of a model's
 * prompt is limited. If it contains both records and attached files, each kind gets at most half of it.
 */
function findSources(world: World, job: Job, permissions: JobPermissions) {
  const { userId, id } = job
  const requests = requestsUpTo(world, findThread(world, userId, id), job)
  const files = remainingMedia(world, userId, filesSentTo(world, job))
  const readable = files.filter(isReadable)
  const whole = world.model ? MAX_CHARACTERS - (world.web ? MAX_WEB_CHARACTERS : 0) : Infinity
  const room = readable.length ? whole / 2 : whole
  const found = readOwnRecords(world, userId, requests.join('\n'), permissions, room)
  // A request such as 比较这两份合同 is only about the attached files, so no records are added.
  const isAboutFiles = readable.length > 0 && !found.isAskedFor
  const records = isAboutFiles ? { ...found, sections: [], closed: [] } : found
  const letters = Math.min((isAboutFiles ? whole : room) / readable.length, MAX_QUOTED_CHARACTERS)
  return { requests, files, readable, records, letters: Math.floor(letters) }
}

const MAX_QUOTED_CHARACTERS = 10_000
const MAX_NAME_LENGTH = 40

export function stepsOfDocument(world: World, job: Job, permissions: JobPermissions): Step[] {
  const { records, readable } = findSources(world, job, permissions)
  const found = countRecords(records)
  return [
    ...(found ? [createStep(`读 ${found}`, 'read_records', 'other')] : []),
    ...readable.map(({ filename }) => createStep(`读「${filename}」`, 'read_file', 'read')),
    world.web ? createStep('想想要查什么', 'todo_write', 'plan') : createStep('动笔写', 'write_file'),
  ]
}

export async function makeDocument(
  world: World,
  job: Job,
  stopped: AbortSignal,
): Promise<ResultFile | string | undefined> {
  const { userId, title, rootId, baseFileIds = [] } = job
  const { model } = world
  const { requests, files, records, letters } = findSources(world, job, job.course!.permissions)
  const texts = await readTexts(world, files)
  const sent = texts.map(({ name, text }) => ({ name, text: truncate(letters, text) }))
  const material = { requests, sent, ...records }
  // If several requests name a kind of file, the last one decides.
  const kind = requests.flatMap((request) => requestedFileKind(world, request) ?? []).at(-1) ?? TEXT
  const resultOf = (filename: string, text: string, remarks: string[]): ResultFile => ({
    filename,
    mimeType: kind.mimeType,
    type: 'file',
    purpose: 'office-doc',
    bytes: new TextEncoder().encode((kind.mark ?? '') + text),
    summary: [`写好了：${filename}`, ...remarks, ...remarkOnRhythm(job)].join('\n\n'),
  })
  if (!model) {
    if (!records.isAskedFor && !files.length && !world.testSwitch)
      throw badRequest('没有接上模型，这个我做不了。可以让我整理日记、随记、待办、目标和账单')
    const remarks = [...remarksOn(material), '没有模型代笔，只整理了记录。']
    // The task's title comes from its first request. If the earlier rounds left no file, the new file is named after
    // the latest request instead.
    const name = rootId && !baseFileIds.length ? requests.at(-1)!.slice(0, MAX_NAME_LENGTH) : title
    return resultOf(fileName(name, kind), kind.compile(name, material), remarks)
  }

  const looked = await researchOnWeb(world, model, job, requestsText(material), stopped)
  const before = (await readTexts(world, remainingMedia(world, userId, baseFileIds))).find(({ text }) => text)
  // If the file of the previous round is of the same kind, it is changed. Otherwise it only serves as material for the
  // new one.
  const draft = before && fileKindOf(before.name) === kind ? before : undefined
  const other = before && !draft ? `「${before.name}」：\n\n${before.text}` : ''
  const writingTask = {
    name: draft?.name ?? fileName(title, kind),
    rules: looked.told && NAMING_SOURCES,
    // An existing file is easy to change again, so no question is worth the wait.
    mayAsk: !before && !answersGiven(job.course).length,
    requests: requestsText(material),
    draft: draft?.text,
    material: [saidBefore(world, job), looked.told, other, materialText(material)].filter(Boolean).join('\n\n'),
  }
  const { text: written, said, questions } = await composeText(world, model, job, writingTask, stopped)
  if (questions) askUser(world, job, questions)
  if (written === undefined) return said
  const heading = HEADING.exec(written)?.slice(1).find(Boolean)
  const filename = draft?.name ?? fileName(heading ?? title, kind)
  const cut = texts.flatMap(({ name, text }) =>
    text.length > letters ? `「${name}」太长，只看了前 ${letters} 字。` : [],
  )
  const remarks = [...remarksOnAssumptions(job), ...remarksOn(material, '参考'), ...cut, ...looked.remarks]
  return resultOf(filename, withoutExternalResources(written, kind), remarks)
}

/** Matches a request for something regular, such as 每周一把日记整理成周报, but not 每周的日记. */
const HAS_RHYTHM = /^(?:请|帮我|以后)*每个?(?:天|晚|早|周|星期|礼拜|月|年)(?!的)/

/** A cloud task runs only once. If the request sounds regular, the user is told about timed tasks. */
const remarkOnRhythm = ({ rootId, title }: Job): string[] =>
  !rootId && HAS_RHYTHM.test(title) ? ['只做了这一次。以后想到时自动做，在[定时任务](/scheduled-tasks)里定。'] : []

/** What the previous round answered, if it wrote no file. The user may refer to it, for example with 第一条展开说说. */
function saidBefore(world: World, { userId, id }: Job): string {
  const { jobs } = findThread(world, userId, id)
  const last = jobs[jobs.findIndex((job) => job.id === id) - 1]
  if (last?.status !== 'done' || last.artifactFileIds?.includes(last.course!.resultId)) return ''
  return `你上一轮说：${messagesOf(world).find(userId, last.messageId ?? '')?.content}`
}

const NAMING_SOURCES = '用到资料里的网页，就在结尾的「来源」里列出它的标题和链接。'

/** A new file is named after its own heading, because the task's title is only the beginning of the request. */
const HEADING = /<title>([^<]+)<\/title>|^# (.+)$/m

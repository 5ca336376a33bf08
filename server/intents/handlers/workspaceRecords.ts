/** Reads records of the user's workspace from a text: 刚喂了配方奶 120 毫升 · 错题：漏了分情况讨论 */
import type { z } from 'zod'
import { isInDanger } from '../../assistant/danger.ts'
import { addWorkspaceRecord } from '../../tools/workspaceTools.ts'
import { listRecords } from '../../workspace/datasetRecords.ts'
import { findDataset, namesOf } from '../../workspace/findDataset.ts'
import { readRecord } from '../../workspace/readRecord.ts'
import type { Dataset } from '../../workspace/types.ts'
import { liveVersion } from '../../workspace/versions.ts'
import { CERTAIN, classifyIntent } from '../classifier/classifyIntent.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseDates } from '../parsing/parseDates.ts'
import { parseDateTime } from '../parsing/parseDateTime.ts'
import { toolReply, type Reply } from '../Reply.ts'
import { handleDone } from './changesAndCompletion.ts'

type RecordInput = z.input<typeof addWorkspaceRecord.input>

/** Handles a message in the chat, unless it asks for something else, such as a timer. */
export function handleWorkspaceRecord(context: MessageContext): Reply | undefined {
  const input = context.requestWithoutText ? undefined : findRecord(context, isOtherRequest)
  return input && toolReply(addWorkspaceRecord, input)
}

/** Reads a text that the user has typed on the page of the workspace. */
export const recordOnPage = (context: MessageContext): RecordInput | undefined =>
  isInDanger(context.text) ? undefined : findRecord(context, () => false)

/** The intents of messages that only tell something. Such a message may be a record. */
const TELLS = /^(?:note|smallTalk|diary|done)$/

/** Whether the message asks for something else, such as a timer (专注 25 分钟) or a check-in for a habit. */
function isOtherRequest(context: MessageContext): boolean {
  const { name, probability } = classifyIntent(context.text)[0]!
  return (probability > CERTAIN && !TELLS.test(name)) || (name === 'done' && !!handleDone(context)?.toolCalls)
}

const MAX_CHARACTERS = 60
/** How many earlier records are read to recognise their words. */
const MAX_EARLIER = 100
/** Matches the words before the record: 帮我记一下 */
const ASKED = /^(?:请|帮我|小汐|[，,\s])*(?:记(?:录|一?[下条笔个])?)?\s*/
/** Matches questions and plans. */
const NOT_DONE = /[?？]|[吗么]$|多少|提醒|[叫喊]我|想|要|打算|准备|每[天周月日早晚次]|别/

/**
 * Returns undefined if the text isn't clearly a record of exactly one dataset, or if `isOther` says that it asks for
 * something else.
 */
function findRecord(context: MessageContext, isOther: (context: MessageContext) => boolean): RecordInput | undefined {
  const { world, userId, text, today } = context
  const spec = liveVersion(world, userId)?.spec
  if (!spec) return undefined
  const read = (said: string, dataset: Dataset, isExplicit = false) => {
    const earlier = listRecords(world, userId, dataset.id).slice(-MAX_EARLIER)
    const values = readRecord(said, dataset, { names: namesOf(spec, dataset), earlier, isExplicit })
    return values && { name: dataset.id, values }
  }
  const said = text.replace(ASKED, '')
  const [, name = '', content = ''] = /^(.{2,20}?)[：:]\s*(.+)/s.exec(said) ?? []
  const named = findDataset(spec, name)
  if (named) {
    const day = parseDates(content, today)
    const isDated = day && day.from === day.to && content.startsWith(day.said)
    const record = read(isDated ? content.slice(day.said.length) : content, named, true)
    return record && { ...record, ...(isDated && { date: day.from }) }
  }
  if (text.length > MAX_CHARACTERS || NOT_DONE.test(text) || isOther(context)) return undefined
  const told = parsePast({ ...context, text: said })
  if (!told) return undefined
  const { rest, ...when } = told
  const [found, other] = spec.datasets.flatMap((dataset) => read(rest, dataset) ?? [])
  return found && !other ? { ...found, ...when } : undefined
}

const HOUR_MS = 3600_000

/**
 * The day and time of something that has happened, and the text without them. 三点 is the last three o'clock. Returns
 * undefined for a plan.
 */
function parsePast({ text, clock, today }: MessageContext) {
  // Only the first clause is read. The others may be a note, which must stay as it is.
  const [first = '', ...others] = text.split(/(?=[，,。；;！!\n])/)
  const { day, time, defaultTime, rest } = parseDateTime(first, clock)
  // In a note, 一点 means "a little", not one o'clock: 多喂了一点 · 一点也不累
  if (parseDateTime(others.join('').replaceAll('一点', ''), clock).time) return undefined
  if (!day) return { rest: text }
  const told = { rest: [rest, ...others].join('') }
  const at = time ?? defaultTime
  if (!at) return day > today ? undefined : { ...told, date: day }
  // The last three o'clock may be twelve hours earlier, or yesterday.
  const earlier = [0]
  if (!/[上下中]午|[早晚夜晨]/.test(first)) earlier.push(12)
  if (!parseDates(first, today)) earlier.push(24)
  const moment = earlier.map((hours) => clock.at(day, at) - hours * HOUR_MS).find((each) => each <= Date.now())
  return moment && { ...told, date: clock.day(moment), time: clock.time(moment) }
}

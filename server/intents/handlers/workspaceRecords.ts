/** Handles messages that clearly are a record of the user's workspace: 刚喂了配方奶 120 毫升 · 错题：漏了分情况讨论 */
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

const MAX_CHARACTERS = 60
/** How many earlier records are read to recognise their words. */
const MAX_EARLIER = 100
const ASKED = /^(?:请|帮我|小汐|[，,\s])*(?:记(?:录|一?[下条笔个])?)?\s*/
/** Matches questions and plans. */
const NOT_DONE = /[?？]|[吗么]$|多少|提醒|[叫喊]我|想|要|打算|准备|每[天周月日早晚次]|别/
const TELLS = /^(?:note|smallTalk|diary|done)$/

/** Whether the message may ask for something else, such as a timer (专注 25 分钟) or the check-in of a habit. */
function isOtherRequest(context: MessageContext): boolean {
  const { name, probability } = classifyIntent(context.text)[0]!
  if (NOT_DONE.test(context.text) || (probability > CERTAIN && !TELLS.test(name))) return true
  return name === 'done' && !!handleDone(context)?.toolCalls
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
  if (parseDateTime(others.join(''), clock).time) return undefined
  if (!day) return { rest: text }
  const told = { rest: [rest, ...others].join('') }
  const at = time ?? defaultTime
  if (!at) return day > today ? undefined : { ...told, date: day }
  // Without 早上 or 下午, three o'clock may also be twelve hours earlier.
  const earlier = parseDates(first, today) ? [0] : /[上下中]午|[早晚夜晨]/.test(first) ? [0, 24] : [0, 12, 24]
  const moment = earlier.map((hours) => clock.at(day, at) - hours * HOUR_MS).find((each) => each <= Date.now())
  return moment && { ...told, date: clock.day(moment), time: clock.time(moment) }
}

export function handleWorkspaceRecord(context: MessageContext): Reply | undefined {
  const { world, userId, text, today, requestWithoutText } = context
  const spec = liveVersion(world, userId)?.spec
  if (!spec || requestWithoutText) return undefined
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
    return record && toolReply(addWorkspaceRecord, { ...record, ...(isDated && { date: day.from }) })
  }
  const told =
    text.length > MAX_CHARACTERS || isOtherRequest(context) ? undefined : parsePast({ ...context, text: said })
  if (!told) return undefined
  const { rest, ...when } = told
  const [found, other] = spec.datasets.flatMap((dataset) => read(rest, dataset) ?? [])
  return found && !other ? toolReply(addWorkspaceRecord, { ...found, ...when }) : undefined
}

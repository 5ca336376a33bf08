/** Handles requests for todos and repeated reminders, and questions about what is planned. */
import { quoted } from '../../assistant/wording.ts'
import type { Todo } from '../../resources/todos.ts'
import { isReminder, reminderTitle } from '../../tools/earlyReminders.ts'
import { isName } from '../../tools/fields.ts'
import { dateOf, nameOfDay } from '../../tools/nameOfDay.ts'
import { proposeSchedule, repeatedOf, tellSchedules } from '../../tools/scheduleTools.ts'
import { moveTodos } from '../../tools/todoChanges.ts'
import { createTodo, createTodos, tellDay, tellDays, tellDone, tellOpen } from '../../tools/todoTools.ts'
import { dayAfter, daysBetween, type UserClock } from '../../userClock.ts'
import { classifyIntent } from '../classifier/classifyIntent.ts'
import { extractTitle } from '../classifier/extractTitle.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseDates } from '../parsing/parseDates.ts'
import { nextDayAt, parseDateTime } from '../parsing/parseDateTime.ts'
import { parseLeadTime, withoutDurations } from '../parsing/parseDuration.ts'
import { parseRecurrence } from '../parsing/parseRecurrence.ts'
import { normalizeTimes, parseTime } from '../parsing/parseTime.ts'
import { splitClauses } from '../parsing/splitClauses.ts'
import { questionReply, textReply, toolReply, type Reply } from '../Reply.ts'
import { findByName, keywordsOf } from './findByName.ts'

export const ASKS_FOR_REMINDER = /(?:提醒|[叫喊催])我|提醒(?=$|一[下声])/

/**
 * The todos of a list: 待办：买菜、周五交电费, or one on each line. A day in the heading, as in 明天要办：…, is used
 * for all items without a day.
 */
function listIn({ text, clock, today }: MessageContext): Plan[] {
  const [, heading = '', rest = ''] = /^([^：:\n]{0,19})(?:[：:]|\n(?!\n))\s*([^]+)$/.exec(text) ?? []
  const items = rest
    .split(rest.includes('\n') ? '\n' : /[、，,；;]|(?<=\p{Script=Han})\s+(?=\p{Script=Han})/u)
    .map((item) => item.replace(/^\s*(?:[-*·•]|\d{1,2}[.、)）])\s*|[。！!\s]+$/g, '').trim())
  if (items.length < 2 || items.some((item) => item.length < 2 || item.length >= 30)) return []
  const { day: date = today } = parseDateTime(heading, clock)
  return items.map((item) => {
    const { day, time, endTime } = parseDateTime(item, clock, { date })
    return day ? { title: nameOf(item) || item, date: day, time, endTime } : { title: item, date }
  })
}

/** Splits a message into plans. A clause with its own day or time begins a new plan: 九点和审计开会，下午三点去银行 */
function splitPlans(text: string, clock: UserClock): string[] {
  const parts: string[] = []
  let isTimed = false
  for (const clause of splitClauses(text)) {
    const { day, time, rest } = parseDateTime(clause, clock)
    const isNamed = !!(day || time)
    // A clause that has only a time belongs to the plan before it.
    if (!parts.length || (isTimed && isNamed && rest)) parts.push(clause)
    else parts.push(`${parts.pop()}，${clause}`)
    isTimed ||= isNamed
  }
  return parts
}

const GETS_UP = /起床|起来|[叫喊弄]醒|闹钟/

/** The title of a plan. Empty if the text has only a time: 周三晚上喊我一声 */
function nameOf(part: string): string {
  const found = extractTitle(part, 'todo')
  const title = isName(found) ? found : ''
  // After 把 the verb follows the object, so it is added to the title: 把衣服收了
  const [verb = ''] = title.startsWith('把')
    ? (/^[^，,。]{1,3}(?=[，,。]|$)/.exec(part.slice(part.indexOf(title) + title.length)) ?? [])
    : []
  return title ? title + verb : GETS_UP.test(part) ? '起床' : ''
}

interface Moment {
  name: string
  date?: string
  time?: string | null
}
interface Plan {
  title: string
  date: string
  time?: string
  endTime?: string
}

/** Finds the todo that a text mentions, but never a reminder of another todo. */
function findTodo(todos: Todo[], text: string): Todo | undefined {
  const named = todos.filter((todo) => !isReminder(todo)).map((todo) => ({ name: todo.title, todo }))
  return findByName(named, text)?.todo
}

/** The day of a todo that the message refers to: 搬家那天早上六点叫我 */
function dayOfEvent({ text, todos }: MessageContext): string | undefined {
  const [, event] = /^(.{2,12}?)[那当]天/.exec(text) ?? []
  return event && findTodo(todos(), event)?.date
}

/** All days after the first one in a list: 周二和周四健身 */
function otherDays(text: string, today: string): string[] {
  const first = parseDates(text, today)
  const [, after = ''] =
    (first && /^[和、跟]([^]*)/.exec(text.slice(text.indexOf(first.said) + first.said.length))) ?? []
  const next = parseDates(after, today)
  return next && after.startsWith(next.said) ? [next.from, ...otherDays(after, today)] : []
}

/** All times after the first one in a list: 早上八点和晚上九点吃药 */
function otherHours(text: string, before: string): string[] {
  const first = parseTime(text, { now: '' })
  const [, after = ''] =
    (first && /^[和、跟]([^]*)/.exec(text.slice(text.indexOf(first.said) + first.said.length))) ?? []
  const next = parseTime(after, { now: '', before })
  return next && after.startsWith(next.said) ? [next.time, ...otherHours(after, next.time)] : []
}

function plansIn(context: MessageContext): Plan[] {
  const { text, clock, today } = context
  const parts = splitPlans(text, clock)
  const isRequest = (part: string) => ASKS_FOR_REMINDER.test(part) || classifyIntent(part)[0]!.name === 'todo'
  const hasNamedRequest = parts.some((part) => isRequest(part) && nameOf(part))
  const plans: Plan[] = []
  let date = dayOfEvent(context)
  for (const part of parts) {
    const { day: named = date, time, endTime, defaultTime } = parseDateTime(part, clock, { date })
    const hour = time ?? (ASKS_FOR_REMINDER.test(part) ? defaultTime : undefined)
    // 中午提醒我吃药 means tomorrow if the user writes it in the afternoon.
    const day = named ?? (hour ? nextDayAt(hour, clock) : today)
    date = day
    // A day in the past isn't a plan: 昨晚八点提醒我关窗
    if (date < today) continue
    // This part only gives the reason for another one: 三点有雨，两点五十喊我收衣服
    if (hasNamedRequest && !isRequest(part)) continue
    const title = nameOf(part)
    const due = plans.at(-1)
    if (title) {
      plans.push(...[date, ...otherDays(part, today)].map((each) => ({ title, date: each, time: hour, endTime })))
      if (time) plans.push(...otherHours(normalizeTimes(part), time).map((each) => ({ title, date: day, time: each })))
    }
    // A day or time without a title is a reminder of the plan before it: 周四交报告，周三喊我一声 · 周六爬山，提前一天晚上八点叫我
    else if (due && (hour || ASKS_FOR_REMINDER.test(part))) {
      const remindedOn = dayAfter(date, -(parseLeadTime(part)?.days ?? 0))
      plans.push({ title: reminderTitle(due, remindedOn), date: remindedOn, time: hour ?? '09:00' })
    }
    // If there is no plan before it, an early time means getting up: 明早六点叫我
    else if (hour && hour < '10') plans.push({ title: '起床', date, time: hour })
  }
  return plans
}

/** The reminder that the user wants before a plan: 提前一天提醒我. Undefined if its time is over. */
function reminderOf(plan: Plan, { text, clock }: MessageContext): Plan | undefined {
  const ahead = parseLeadTime(text)
  if (!ahead || (ahead.minutes && !plan.time)) return undefined
  const at = clock.at(plan.date, plan.time ?? '09:00') - ahead.minutes * 60_000
  const date = dayAfter(clock.day(at), -ahead.days)
  const time = clock.time(at)
  const isOver = `${date} ${time}` < `${clock.day()} ${clock.time()}`
  return isOver ? undefined : { title: reminderTitle(plan, date), date, time }
}

/**
 * Adds a reminder before an existing record: 看牙提前一小时提醒我. The message may name something else to do:
 * 提前一天提醒我打包
 */
export function remindAhead(context: MessageContext, { name, date, time }: Moment): Reply | undefined {
  const reminder = date && reminderOf({ title: name, date, time: time ?? undefined }, context)
  if (!reminder) return undefined
  const title = extractTitle(withoutDurations(context.text), 'todo')
  const isNew = title && ![...keywordsOf(title)].some((piece) => name.includes(piece))
  return toolReply(createTodo, isNew ? { ...reminder, title: `${reminder.title}，${title}` } : reminder)
}

/** Matches a list with spaces between its items, as people type it on a phone: 要买 牛奶 鸡蛋 还有抽纸 */
const SPACED = /(?<=买)(?:\s*\p{Script=Han}{1,6}(?=[\s，,。]|$)){2,}/u
const joinList = (text: string) => text.replace(SPACED, (list) => list.trim().replace(/\s+(?:还有|和)?/g, '、'))

export function handleTodo(said: MessageContext): Reply | undefined {
  const context = { ...said, text: joinList(said.text) }
  const { text, clock, today, todos } = context
  const list = listIn(context)
  if (list.length) return toolReply(createTodos, { todos: list })
  const due = parseLeadTime(text) && !parseDateTime(text, clock).day ? findTodo(todos(), text) : undefined
  const ahead = due && remindAhead(context, { name: due.title, ...due })
  if (ahead) return ahead
  const [first, ...others] = plansIn(context)
  if (!first) return ASKS_FOR_REMINDER.test(text) ? questionReply('提醒你什么？') : undefined
  // An existing todo without a time gets this time: 家长会是下午两点半. If the message names another day, or the time is
  // already over on the day of the existing todo, it's a new todo.
  const day = parseDates(text, today)?.from
  const known = todos().find(
    ({ title, date, time }) => title === first.title && !time && (day ? date === day : date >= first.date),
  )
  if (known && first.time && !others.length)
    return toolReply(moveTodos, { ids: [known.id], date: known.date, time: first.time })
  const reminder = reminderOf(first, context)
  const all = [first, ...others, ...(reminder && !others.length ? [reminder] : [])]
  return all.length > 1 ? toolReply(createTodos, { todos: all }) : toolReply(createTodo, first)
}

/** All times in a text: 早上七点和晚上八点 */
function timesIn(text: string, clock: UserClock): string[] {
  const { time, rest } = parseDateTime(text, clock)
  return time ? [time, ...timesIn(rest, clock)] : []
}

/** Matches an end of the repetition, which timed tasks don't support: 每天八点吃药，到月底为止 */
const HAS_END = /到.{1,8}(?:为止|结束|就?停)/

export function handleRecurringReminder(context: MessageContext): Reply | undefined {
  const { text, clock, today } = context
  const often = parseRecurrence(text)
  if (!often) return handleTodo(context)
  if (often === 'other') return textReply('我能每天、每周或每月提醒你，别的间隔还不会，这次没有定。')
  const title = extractTitle(text, 'recurringReminder')
  if (!title) return questionReply('提醒你什么？')
  const next = dayAfter(today, 1)
  // The text is read as if it were midnight. Otherwise 八点 would mean the evening if the user writes in the afternoon.
  const early = { ...clock, day: () => next, time: () => '00:00' }
  const { defaultTime } = parseDateTime(text, early)
  const [time, ...moreTimes] = timesIn(text, early)
  const hour = time ?? defaultTime ?? (often.frequency === 'daily' ? undefined : '09:00')
  if (!hour) return questionReply('每次几点？')
  const reply = toolReply(proposeSchedule, { ...often, title, requirement: `提醒我${title}`, time: hour, moreTimes })
  return HAS_END.test(text) ? { ...reply, said: '到时候它不会自己停，跟我说一声就好。' } : reply
}

const MAX_DAYS = 31
const ASKS_DATE = /(?:周|星期|礼拜)几|几号/
/** Matches a question about what is already done: 今天完成了哪些待办 */
const ASKS_WHAT_IS_DONE = /[成完做办干]了些?(?:哪|什么|啥|几|多少)/

export function handlePlanQuestion({ world, userId, text, clock, today, todos }: MessageContext): Reply {
  if (ASKS_WHAT_IS_DONE.test(text)) {
    const { from, to, said } = parseDates(text, today, true) ?? { from: today, to: today, said: '今天' }
    return toolReply(tellDone, { from, to, name: said })
  }
  const days = parseDates(text, today)
  const length = days ? daysBetween(days.from, days.to) + 1 : 0
  if (days && length > 1 && length <= MAX_DAYS)
    return toolReply(tellDays, { from: days.from, days: length, name: days.said })
  const { day } = parseDateTime(text, clock)
  const meant = findTodo(todos(), text)
  if (meant && (!day || text.includes(meant.title))) {
    const { date, time, title } = meant
    return textReply(`${[nameOfDay(today, date), time].filter(Boolean).join(' ')}，${quoted(title)}。`)
  }
  if (day && ASKS_DATE.test(text)) return textReply(`${days?.said ?? nameOfDay(today, day)}是${dateOf(day)}。`)
  if (day) return toolReply(tellDay, { date: day })
  const isOfRepeated = /提醒|闹|定时/.test(text) && repeatedOf(world, userId).some(({ isOff }) => !isOff)
  return { toolCalls: [{ tool: tellOpen, input: {} }, ...(isOfRepeated ? [{ tool: tellSchedules, input: {} }] : [])] }
}

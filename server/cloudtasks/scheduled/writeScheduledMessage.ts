/** Writes 小汐's message for a timed task, from the user's own records. */
import { markdownToPlainText } from '../../../src/markdown/markdownToPlainText.ts'
import { reminderText } from '../../assistant/wording.ts'
import { ApiError } from '../../http/errors.ts'
import { spendingSummary } from '../../plugins/finance/spendingSummary.ts'
import { periodOf } from '../../plugins/finance/statistics.ts'
import { listDiaries } from '../../resources/diaries.ts'
import { habitsOf, habitTracker } from '../../resources/habits.ts'
import { openTodos } from '../../todos/openTodos.ts'
import { dayAfter, dayText, userClock } from '../../userClock.ts'
import { coursesOf, sessionsOf } from '../../wellbeing/courses/courses.ts'
import type { World } from '../../World.ts'
import { readOwnRecords } from '../ownRecords.ts'
import { permissionsOf } from '../permissions.ts'

interface Asked {
  world: World
  userId: string
  requirement: string
  /** Today in the user's time zone. */
  today: string
  now: number
  /** When the message was due. This is earlier than `now` if the server was off. */
  due: number
}

/** The first entry whose pattern matches the request writes the message. */
const ANSWERS: readonly [words: RegExp, answer: (asked: Asked) => string][] = [
  [/^(?!提醒我).*(?:联网|检索|新闻|早报|天气)/s, refuseWithoutWeb],
  // 打卡 isn't always about a habit: "提醒我英语打卡", or 上班打卡, which is clocking in at work.
  [/^(?!提醒我.+打卡).*(?<!班)打卡|习惯/s, habitsMessage],
  [/^(?!提醒我).*(?:收支|支出|账单)/s, spendingMessage],
  [/该训练|练哪|训练建议/, workoutsMessage],
  [/最值得先做|先做哪|^(?!提醒我).*安排/, firstTodosMessage],
  [/写.{0,4}日记/, diaryMessage],
  // "提醒我吃药并记录血压" is only a reminder and doesn't ask for any records.
  [/日记|随记|待办|目标|的记录|回顾|复盘|^(?!.*(提醒|叫)我).*记录/s, recordsMessage],
]

const writerFor = (requirement: string) => ANSWERS.find(([words]) => words.test(requirement))?.[1]

export const needsWeb = (requirement: string): boolean => writerFor(requirement) === refuseWithoutWeb

/**
 * A request that begins with 提醒我 can always be carried out: if no records fit, the message only repeats the request.
 */
export const canWriteScheduledMessage = (requirement: string): boolean =>
  requirement.startsWith('提醒我') || (!!writerFor(requirement) && !needsWeb(requirement))

export function writeScheduledMessage(
  world: World,
  userId: string,
  requirement: string,
  now: number,
  due = now,
): string {
  const asked = { world, userId, requirement, today: userClock(world, userId).day(now), now, due }
  return (writerFor(requirement) ?? reminderMessage)(asked)
}

const listOf = (lines: readonly string[]): string => lines.map((line) => `- ${line}`).join('\n')

function reminderMessage({ world, userId, requirement, now, due }: Asked): string {
  const rest = requirement.replace(/^(请|麻烦|帮我|到点|每天)*(提醒|叫)(一下)?我(一下)?[，：:]?/, '').trim()
  return reminderText(rest || requirement, userClock(world, userId), due, now)
}

export function refuseWithoutWeb(): never {
  throw new ApiError(503, '定时任务不能联网检索', 'NO_INTERNET')
}

function habitsMessage({ world, userId, today, now }: Asked): string {
  const { describe } = habitTracker(world, userId, now)
  const active = habitsOf(world)
    .all(userId)
    .map(describe)
    .filter(({ isActive, startDate }) => isActive && (!startDate || startDate <= today))
  if (!active.length) return '还没有建立习惯，想养成哪一个，告诉我就好。'
  const open = active.filter(({ todayChecked }) => !todayChecked)
  if (!open.length) return `今天的 ${active.length} 个习惯都打卡了，做得真好。`
  return `今天还有 ${open.length} 个习惯没打卡：\n\n${listOf(open.map(({ name }) => name))}`
}

function spendingMessage({ world, userId, requirement, today }: Asked): string {
  const day = /上个?月/.test(requirement) ? dayAfter(`${today.slice(0, 7)}-01`, -1) : today
  return spendingSummary(world, userId, periodOf('month', day))
}

function workoutsMessage({ world, userId }: Asked): string {
  const last = sessionsOf(world).all(userId).at(-1)
  if (!last) return '今天该训练了。还没有训练记录，先从二十分钟开始，练完告诉我感觉如何。'
  const title = coursesOf(world).find(userId, last.planId)?.title ?? '上次的课程'
  const minutes = Math.max(Math.round(last.actualSeconds / 60), 1)
  return `今天该训练了。上次是${dayText(last.date)}的「${title}」，${minutes} 分钟。练完告诉我感觉如何。`
}

function firstTodosMessage({ world, userId, today }: Asked): string {
  const open = openTodos(world, userId)
    .filter(({ date }) => date <= today)
    .sort((a, b) => a.date.localeCompare(b.date) || (a.time ?? '99').localeCompare(b.time ?? '99') || a.order - b.order)
  if (!open.length) return '今天没有待办，可以留给自己。'
  const reasonOf = ({ date, time, goalId }: (typeof open)[number]) => {
    if (date < today) return `从${dayText(date)}拖到了今天`
    if (time) return `约在 ${time}`
    return goalId ? '能推进一个目标' : '今天就能做完'
  }
  const first = open.slice(0, 3).map((todo) => `**${todo.title}**：${reasonOf(todo)}`)
  return `今天先做这 ${first.length} 件：\n\n${listOf(first)}\n\n一件一件来。`
}

function diaryMessage({ world, userId, today }: Asked): string {
  const diary = listDiaries(world, userId).find(({ date }) => date.slice(0, 10) === today)
  if (!diary) return '今天的日记还没写。哪怕一句话，也算留住了今天。'
  const [first = ''] = markdownToPlainText(diary.content).split(/[。！？\n]/)
  return `今天已经写了日记。你写到「${first.slice(0, 40)}」，今天最想留住的是哪一刻？`
}

const MAX_LINES = 8

function recordsMessage(asked: Asked): string {
  const { world, userId, requirement } = asked
  const { sections, closed } = readOwnRecords(world, userId, requirement, permissionsOf(world, userId))
  const parts = sections.map(({ label, unit, entries }) => {
    const lines = entries.slice(-MAX_LINES).map(({ day, text }) => {
      const words = markdownToPlainText(text, { keepsNumbers: true }).replace(/\s+/g, ' ')
      return `${dayText(day)} ${words.slice(0, 80)}`
    })
    const rest = entries.length > MAX_LINES ? `，最近的 ${MAX_LINES} ${unit}是` : ''
    return `## ${label}\n\n共 ${entries.length} ${unit}${rest}：\n\n${listOf(lines)}`
  })
  if (closed.length) parts.push(`权限里关闭了「${closed.join('」「')}」，没有读取。`)
  // "提醒我回顾这一周" must remind the user even if there are no records.
  if (requirement.startsWith('提醒我')) parts.unshift(reminderMessage(asked))
  return parts.join('\n\n') || '这段时间还没有相关的记录。'
}

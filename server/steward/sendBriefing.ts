/** Sends the morning briefing, which is written from the user's records, and after it the daily digest. */
import { digestNotice } from '../assistant/digestCard.ts'
import { endText, greetingAt, listTitles, pickForDay, quoted } from '../assistant/wording.ts'
import { scheduledOn } from '../cloudtasks/scheduled/tasks.ts'
import { isOpenToday } from '../plugins/habitReminders.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { readyDigest } from '../resources/dailyDigest.ts'
import { habitsOf, habitTracker } from '../resources/habits.ts'
import { nameOfUser } from '../settings/nameOfUser.ts'
import { openTodos } from '../todos/openTodos.ts'
import { withoutReminders } from '../tools/earlyReminders.ts'
import type { RoutineRun } from './dailyRoutines.ts'
import { daysLeftOf, goalsUnderWay } from './goalDays.ts'
import { sendProactiveMessage } from './sendProactiveMessage.ts'

export function sendBriefing(run: RoutineRun): boolean {
  const { world, userId, day, settings } = run
  const today = [...todosText(run), ...habitsText(run), ...goalsText(run)]
  const content = [`${greetingLine(run)}。${pickForDay(day, today.length ? FULL : EMPTY)}`, ...today].join('\n\n')
  sendProactiveMessage(run, run.key, { content, noticeType: 'morning_greeting' })
  if (settings.enableDailyDigest)
    sendProactiveMessage(run, `${run.key}_pick`, digestNotice(readyDigest(world, userId, day)))
  return true
}

const FULL = ['今天有这些：', '这是今天的样子：', '今天手边的事：']
const EMPTY = [
  '今天没有安排，时间都是你自己的。',
  '今天的日程是空的，慢慢来就好。',
  '今天什么也没排，想到什么再告诉我。',
]

const EARLIEST = '05:00'

function greetingLine({ world, userId, clock, now }: RoutineRun): string {
  const name = nameOfUser(world, userId)
  const time = clock.time(now)
  // At 4:00 the usual greeting would be for somebody who is still awake. But a user who wants the briefing at that time
  // has just got up.
  const words = greetingAt(time < EARLIEST ? EARLIEST : time)
  return name ? `${words}，${name}` : words
}

const MAX_TODOS = 6

function todosText(run: RoutineRun): string[] {
  const { world, userId, day } = run
  const open = openTodos(world, userId)
  const todays = [...open.filter(({ date }) => date === day), ...scheduledOn(world, userId, day)].sort((a, b) =>
    (a.time ?? '99').localeCompare(b.time ?? '99'),
  )
  const lines = todays.slice(0, MAX_TODOS).map(({ time, title }) => `- ${time ? `${time} ` : ''}${quoted(title)}`)
  if (todays.length > MAX_TODOS) lines.push(`- 还有 ${todays.length - MAX_TODOS} 件`)
  const overdue = withoutReminders(open.filter(({ date }) => date < day)).sort((a, b) => b.date.localeCompare(a.date))
  const late = overdue.map(({ title }) => title)
  return [
    ...(lines.length ? [lines.join('\n')] : []),
    ...(late.length ? [`之前留下的：${listTitles(late, '件')}。`] : []),
  ]
}

function habitsText({ world, userId, day, now }: RoutineRun): string[] {
  if (!isPluginOn(world, userId, 'habits')) return []
  const { describe } = habitTracker(world, userId, now)
  const open = habitsOf(world)
    .all(userId)
    .filter((habit) => isOpenToday(describe(habit), day))
    .map(({ name }) => name)
  return open.length ? [`今天的打卡：${listTitles(open, '个')}。`] : []
}

const SOON_DAYS = 7

const goalsText = (run: RoutineRun): string[] =>
  goalsUnderWay(run).flatMap((goal) => {
    const left = daysLeftOf(goal, run.clock, run.day)
    return left <= SOON_DAYS ? [`目标${quoted(goal.title)}${endText(run.day, left)}。`] : []
  })

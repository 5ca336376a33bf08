/** The morning's briefing, out of the records, and after it the pick of the day. */
import { digestNotice } from '../assistant/digestCard.ts'
import { endText, helloAt, named, ofDay, quoted } from '../assistant/wording.ts'
import { scheduledOn } from '../cloudtasks/scheduled/tasks.ts'
import { isToDo } from '../plugins/habitReminders.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { readyDigest } from '../resources/dailyDigest.ts'
import { habitBook, habitsOf } from '../resources/habits.ts'
import { nameOfUser } from '../settings/nameOfUser.ts'
import { openTodos } from '../todos/openTodos.ts'
import { withoutReminders } from '../tools/remindBefore.ts'
import type { Turn } from './duties.ts'
import { daysLeftOf, goalsUnderWay } from './goalDays.ts'
import { say } from './say.ts'

export function bringBriefing(turn: Turn): boolean {
  const { world, userId, day, settings } = turn
  const today = [...todosText(turn), ...habitsText(turn), ...goalsText(turn)]
  const content = [`${hello(turn)}。${ofDay(day, today.length ? FULL : EMPTY)}`, ...today].join('\n\n')
  say(turn, turn.key, { content, noticeType: 'morning_greeting' })
  if (settings.enableDailyDigest) say(turn, `${turn.key}_pick`, digestNotice(readyDigest(world, userId, day)))
  return true
}

const FULL = ['今天有这些：', '这是今天的样子：', '今天手边的事：']
const EMPTY = [
  '今天没有安排，时间都是你自己的。',
  '今天的日程是空的，慢慢来就好。',
  '今天什么也没排，想到什么再告诉我。',
]

const EARLIEST = '05:00'

function hello({ world, userId, clock, now }: Turn): string {
  const name = nameOfUser(world, userId)
  const time = clock.time(now)
  // At four the greeting would be for somebody still awake, but who chose that hour has just got up.
  const words = helloAt(time < EARLIEST ? EARLIEST : time)
  return name ? `${words}，${name}` : words
}

const MOST_TODOS = 6

function todosText(turn: Turn): string[] {
  const { world, userId, day } = turn
  const open = openTodos(world, userId)
  const todays = [...open.filter(({ date }) => date === day), ...scheduledOn(world, userId, day)].sort((a, b) =>
    (a.time ?? '99').localeCompare(b.time ?? '99'),
  )
  const lines = todays.slice(0, MOST_TODOS).map(({ time, title }) => `- ${time ? `${time} ` : ''}${quoted(title)}`)
  if (todays.length > MOST_TODOS) lines.push(`- 还有 ${todays.length - MOST_TODOS} 件`)
  const overdue = withoutReminders(open.filter(({ date }) => date < day)).sort((a, b) => b.date.localeCompare(a.date))
  const late = overdue.map(({ title }) => title)
  return [...(lines.length ? [lines.join('\n')] : []), ...(late.length ? [`之前留下的：${named(late, '件')}。`] : [])]
}

function habitsText({ world, userId, day, now }: Turn): string[] {
  if (!isPluginOn(world, userId, 'habits')) return []
  const { describe } = habitBook(world, userId, now)
  const open = habitsOf(world)
    .all(userId)
    .filter((habit) => isToDo(describe(habit), day))
    .map(({ name }) => name)
  return open.length ? [`今天的打卡：${named(open, '个')}。`] : []
}

const SOON_DAYS = 7

const goalsText = (turn: Turn): string[] =>
  goalsUnderWay(turn).flatMap((goal) => {
    const left = daysLeftOf(goal, turn.clock, turn.day)
    return left <= SOON_DAYS ? [`目标${quoted(goal.title)}${endText(turn.day, left)}。`] : []
  })

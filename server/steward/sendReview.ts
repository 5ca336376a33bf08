/**
 * Sends the evening review, which is written from the user's records. The app formats it only if it is a single line
 * with at least two sections, which the app recognises by their headings.
 */
import { listTitles, pickForDay, quoted } from '../assistant/wording.ts'
import { activitiesOfDay } from '../diary/activitiesOfDay.ts'
import { jottingsOfDay } from '../diary/jottingsOfDay.ts'
import { listWritten } from '../resources/diaries.ts'
import type { Todo } from '../resources/todos.ts'
import { openTodos } from '../todos/openTodos.ts'
import { withoutReminders } from '../tools/earlyReminders.ts'
import { dayAfter } from '../userClock.ts'
import type { RoutineRun } from './dailyRoutines.ts'
import { goalsUnderWay, openSteps } from './goalDays.ts'
import { sendProactiveMessage } from './sendProactiveMessage.ts'

/** Before this time, the review is about the day before. */
const MORNING = '05:00'

export function sendReview(run: RoutineRun): boolean {
  const { clock, now, day, key } = run
  const reviewed = clock.time(now) < MORNING ? dayAfter(day, -1) : day
  sendProactiveMessage(run, key, { content: reviewOf({ ...run, day: reviewed }), noticeType: 'evening_review' })
  return true
}

const HEADINGS = ['做成的事', '待核实', '明天只做一件事']

function reviewOf(run: RoutineRun): string {
  const { world, userId, day } = run
  const todos = openTodos(world, userId).filter((todo) => !isToCome(run, todo))
  const [done, open, next] = [doneText(run), openText(run, todos), nextTitle(run, todos)]
  // In the app, the sections always have the numbers 一, 二 and 三. If the second one were left out, the user would see
  // only 一 and 三. So an empty section gets a text that says that there was nothing.
  if ([done, open, next].filter(Boolean).length > 1) {
    const texts = [
      done || '没有打勾的事，也没关系',
      open || '今天的待办没有悬着的',
      pickForDay(day, [next, `先做${next}`, `从${next}开始`]),
    ]
    return texts.map((text, at) => `${'一二三'[at]}、${HEADINGS[at]}：${text}。`).join('')
  }
  if (done) return `今天${done}。${pickForDay(day, REST)}`
  return `${pickForDay(day, EMPTY)}${next ? `明天可以从${next}开始。` : ''}`
}

const REST = ['辛苦了，早点休息。', '明天还没有安排，慢慢来就好。', '做到这里就很好，晚安。']
const EMPTY = ['今天没有打勾的事，也没关系。', '今天很安静，没有什么要总结的。', '今天不用回顾什么，歇一歇也好。']

/**
 * Replaces the punctuation in a title that contains a heading. Otherwise the app would take the title for the beginning
 * of that section.
 */
const plain = (title: string): string =>
  HEADINGS.some((heading) => title.includes(heading)) ? title.replace(/[\s，。；;、]+/g, '·') : title

const VERBS = {
  todo: ['完成', '件'],
  habit: ['打卡', '个'],
  workout: ['练了', '次'],
  practice: ['做了', '次'],
} as const

function doneText({ world, userId, day }: RoutineRun): string {
  const deeds = activitiesOfDay(world, userId, day)
  const jottings = jottingsOfDay(world, userId, day).length
  const hasDiary = listWritten(world, userId).some(({ date }) => date.startsWith(day))
  const done = Object.entries(VERBS).map(([kind, [verb, unit]]) => {
    const titles = deeds.filter((deed) => deed.kind === kind).map(({ words }) => plain(words))
    return titles.length ? verb + listTitles(titles, unit) : ''
  })
  return [...done, jottings ? `记了 ${jottings} 条随记` : '', hasDiary ? '写了日记' : ''].filter(Boolean).join('；')
}

/** Whether a todo is planned for later this evening. The review doesn't mention such a todo. */
const isToCome = ({ clock, now }: RoutineRun, { date, time }: Todo): boolean =>
  date === clock.day(now) && (time ?? '') > clock.time(now)

function openText({ day }: RoutineRun, todos: readonly Todo[]): string {
  const titles = withoutReminders(todos.filter(({ date }) => date === day)).map(({ title }) => plain(title))
  return titles.length ? listTitles(titles, '件') + pickForDay(day, ['还没打勾', '还没做完', '不知道做完没有']) : ''
}

/**
 * The suggestion for tomorrow: a todo of that day, or else the latest unfinished one, or else the next step of a goal.
 * Unfinished todos with a time are left out, because that time is over.
 */
function nextTitle(run: RoutineRun, todos: readonly Todo[]): string {
  const { day } = run
  const planned = todos.filter(({ date }) => date === dayAfter(day, 1))
  const left = todos.filter(({ date, time }) => date <= day && !time).sort((a, b) => b.date.localeCompare(a.date))
  const steps = goalsUnderWay(run).flatMap(openSteps)
  const title = [...planned, ...left][0]?.title ?? steps[0]
  return title ? quoted(plain(title)) : ''
}

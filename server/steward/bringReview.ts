/**
 * The evening's review, out of the records. The app lays it out when it is one line of at least two sections, which it
 * knows by their headings.
 */
import { deedsOfDay } from '../diary/deedsOfDay.ts'
import { dayAfter } from '../userClock.ts'
import type { Turn } from './duties.ts'
import { goalsUnderWay, openSteps } from './goalDays.ts'
import { openTodos } from './openTodos.ts'
import { say } from './say.ts'
import { named, ofDay, quoted } from './wording.ts'

const HEADINGS = ['做成的事', '待核实', '明天只做一件事']

export function bringReview(turn: Turn): boolean {
  say(turn, turn.key, { content: reviewOf(turn), noticeType: 'evening_review' })
  return true
}

function reviewOf(turn: Turn): string {
  const { day } = turn
  const [done, open, next] = [doneText(turn), openText(turn), nextTitle(turn)]
  const tomorrow = next && ofDay(day, [next, `先做${next}`, `从${next}开始`])
  const sections = [done, open, tomorrow].flatMap((text, at) =>
    text ? [`${'一二三'[at]}、${HEADINGS[at]}：${text}。`] : [],
  )
  if (sections.length > 1) return sections.join('')
  if (done) return `今天${done}。${ofDay(day, REST)}`
  return `${ofDay(day, EMPTY)}${next ? `明天可以从${next}开始。` : ''}`
}

const REST = ['辛苦了，早点休息。', '明天还没有安排，今晚松一口气。', '做到这里就很好，晚安。']
const EMPTY = ['今天没有留下什么记录，也是一天。', '今天很安静，什么都没有记。', '今天的本子是空的，歇一歇也好。']

/** A title that holds a heading must not open its section. */
const plain = (title: string): string =>
  HEADINGS.some((heading) => title.includes(heading)) ? title.replace(/[\s，。；;、]+/g, '·') : title

const VERBS = {
  todo: ['完成', '件'],
  habit: ['打卡', '个'],
  workout: ['练了', '次'],
  practice: ['做了', '次'],
} as const

function doneText({ world, userId, day }: Turn): string {
  const deeds = deedsOfDay(world, userId, day)
  return Object.entries(VERBS)
    .map(([kind, [verb, unit]]) => {
      const titles = deeds.filter((deed) => deed.kind === kind).map(({ words }) => plain(words))
      return titles.length ? verb + named(titles, unit) : ''
    })
    .filter(Boolean)
    .join('；')
}

function openText(turn: Turn): string {
  const titles = openTodos(turn)
    .filter(({ date }) => date === turn.day)
    .map(({ title }) => plain(title))
  return titles.length ? named(titles, '件') + ofDay(turn.day, ['还没打勾', '还开着', '不知道做完没有']) : ''
}

/** What is planned for tomorrow, else what was left open last, else the next step of a goal. */
function nextTitle(turn: Turn): string {
  const { day } = turn
  const todos = openTodos(turn)
  const planned = todos.filter(({ date }) => date === dayAfter(day, 1))
  const left = todos.filter(({ date }) => date <= day).sort((a, b) => b.date.localeCompare(a.date))
  const steps = goalsUnderWay(turn).flatMap(openSteps)
  const title = [...planned, ...left][0]?.title ?? steps[0]
  return title ? quoted(plain(title)) : ''
}

/** Finds the user's own records that a request is about: the kinds and days that it mentions. */
import type { DateRange } from '../intents/parsing/holidays.ts'
import { parseDates } from '../intents/parsing/parseDates.ts'
import { isPrivate, messagesOf } from '../messages.ts'
import { billsOf } from '../plugins/finance/bills.ts'
import { listDiaries } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import { dayOfJotting, isJotting } from '../resources/notes.ts'
import { todosOf } from '../resources/todos.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import type { JobPermissions, Scope } from './permissions.ts'

interface Entry {
  /** YYYY-MM-DD */
  day: string
  text: string
}
interface Kind {
  label: string
  scope: Scope
  /** The Chinese measure word for counting them. */
  unit: string
  read: (world: World, userId: string, clock: UserClock) => Entry[]
}

const KINDS: readonly Kind[] = [
  {
    label: '日记',
    scope: 'diaries',
    unit: '篇',
    read: (world, userId) =>
      listDiaries(world, userId).map(({ date, content }) => ({ day: date.slice(0, 10), text: content })),
  },
  {
    label: '随记',
    scope: 'notes',
    unit: '条',
    read: (world, userId, clock) =>
      messagesOf(world)
        .all(userId)
        .filter((message) => isJotting(message) && message.content.trim() && !isPrivate(world, message))
        .map((note) => ({ day: dayOfJotting(note, clock), text: note.content })),
  },
  {
    label: '待办',
    scope: 'todos',
    unit: '件',
    read: (world, userId) =>
      todosOf(world)
        .all(userId)
        .map(({ date, time, title, completed }) => {
          const when = time ? `${time} ` : ''
          return { day: date, text: `${when}${title}（${completed ? '已完成' : '未完成'}）` }
        }),
  },
  {
    label: '目标',
    scope: 'goals',
    unit: '个',
    read: (world, userId, clock) =>
      listGoals(world, userId).map(({ title, targetDate, description, createdAt, keyResults }) => {
        const results = keyResults.map(({ text, completed }) => `- ${text}${completed ? '（已完成）' : ''}`)
        const until = targetDate ? `（到 ${targetDate.slice(0, 10)}）` : ''
        return { day: clock.day(createdAt), text: [title + until, description, ...results].filter(Boolean).join('\n') }
      }),
  },
]

/** Bills are read only if the request is about money. */
const BILLS: Kind = {
  label: '账单',
  scope: 'finance',
  unit: '笔',
  read: (world, userId) =>
    billsOf(world)
      .all(userId)
      .map(({ date, type, amount, category, description }) => {
        const sum = `${type === 'income' ? '收入' : '支出'} ${amount} 元`
        return { day: date, text: [sum, category, description].filter(Boolean).join('，') }
      }),
}
const ABOUT_MONEY = /账(?![号户])|开[支销]|花销|收支|支出|收入/

const MAX_ENTRIES = 200

interface Section extends Pick<Kind, 'label' | 'unit'> {
  /** The earliest day first. */
  entries: Entry[]
  /** How many earlier entries were left out for lack of room. */
  missing: number
}
export interface OwnRecords {
  sections: Section[]
  /**
   * Whether the request is about the user's records, such as 整理这周的日记. Other requests need a model or attached files.
   */
  isAskedFor: boolean
  /** Kinds of records that the request is about, but that the task's permissions exclude. */
  closed: string[]
}

/** The number of characters that each entry needs besides its text: for its date and the Markdown signs. */
const FRAME = 20

/** The latest entries that fit into `mostLetters`. */
function latestWithin(entries: readonly Entry[], mostLetters: number): Entry[] {
  let left = mostLetters
  const kept: Entry[] = []
  for (const { day, text } of entries.slice(-MAX_ENTRIES).reverse()) {
    if (left <= 0) break
    kept.unshift({ day, text: text.slice(0, left) })
    left -= text.length + FRAME
  }
  return kept
}

export function readOwnRecords(
  world: World,
  userId: string,
  prompt: string,
  { privacy }: JobPermissions,
  mostLetters = Infinity,
): OwnRecords {
  const clock = userClock(world, userId)
  const { from, to } = daysOf(prompt, clock.day())
  const named = KINDS.filter(({ label }) => prompt.includes(label))
  if (ABOUT_MONEY.test(prompt)) named.push(BILLS)
  const asked = named.length ? named : KINDS
  const sections = asked
    .filter(({ scope }) => privacy[scope])
    .map(({ label, unit, scope, read }) => {
      // Goals aren't filtered by day: they are valid for longer than the week that a request mentions.
      const isAsked = ({ day }: Entry) => scope === 'goals' || (day >= from && day <= to)
      const entries = read(world, userId, clock).filter(isAsked)
      entries.sort((a, b) => a.day.localeCompare(b.day))
      const latest = latestWithin(entries, mostLetters / asked.length)
      return { label, unit, entries: latest, missing: entries.length - latest.length }
    })
    .filter(({ entries }) => entries.length)
  const isAskedFor = named.length > 0 || from !== '' || /我.{0,50}记录|近期|今年|年终|我这一?[年月周]/.test(prompt)
  return { sections, isAskedFor, closed: asked.filter(({ scope }) => !privacy[scope]).map(({ label }) => label) }
}

/**
 * Matches 今天, 昨天 and periods such as 上周: only records of that time are used. Other dates, such as 中秋
 * in 写一段中秋的祝福, don't limit the records.
 */
const LOOKING_BACK =
  /今[天日]|昨天|[上这本]一?个?(?:周|星期|月)|(?:最近|过去|近)的? ?(?:\d{1,3}|[半一两三四五六七八九十]{1,3}) ?个?(?:天|周|星期|(?<=个)月)/g

/** The first and last day that the requests mention. A later request may add a day, such as 把昨天的也加进去. */
function daysOf(prompt: string, today: string): DateRange {
  const names = (prompt.match(LOOKING_BACK) ?? []).map((name) => name.replace(/[ 的]|(?<=^[上这本])一/g, ''))
  const spans = names.flatMap((name) => parseDates(name, today, true) ?? [])
  const days = spans.flatMap(({ from, to }) => [from, to]).sort()
  return { from: days[0] ?? '', to: days.at(-1) ?? '9999' }
}

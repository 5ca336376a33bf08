/** The user's existing records, with their names and the changes that a message can ask for. */
import { quoted } from '../../assistant/wording.ts'
import { billsOf } from '../../plugins/finance/bills.ts'
import { parseAmounts } from '../../plugins/finance/parseAmounts.ts'
import { listGoals } from '../../resources/goals.ts'
import { habitsOf } from '../../resources/habits.ts'
import type { Todo } from '../../resources/todos.ts'
import { isReminder } from '../../tools/earlyReminders.ts'
import { activeGoals, changeGoal, deleteGoal, noteProgress } from '../../tools/goalTools.ts'
import { changeHabitTool, checkInHabits, deleteHabit } from '../../tools/habitTools.ts'
import { deleteBills, updateBill } from '../../tools/moneyTools.ts'
import { changeSchedule, repeatedOf, stopSchedule } from '../../tools/scheduleTools.ts'
import { deleteTodo, moveTodos, renameTodo } from '../../tools/todoChanges.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { splitAtChange, type Change } from '../parsing/parseChange.ts'
import { parseDates } from '../parsing/parseDates.ts'
import { parseDateTime } from '../parsing/parseDateTime.ts'
import { questionReply, textReply, toolReply, type Reply } from '../Reply.ts'
import { timesAWeek } from './goalsAndHabits.ts'

export interface ExistingRecord {
  name: string
  /** A link to the page with the record. */
  page: string
  date?: string
  time?: string | null
  /** Returns undefined if this change isn't possible for the record: a goal, for example, has no time of day. */
  change: (to: Change) => Reply | undefined
  remove: () => Reply
  finish?: () => Reply
  /** For a todo with several items: keeps only the items in `name`. */
  keepOnly?: (name: string) => Reply
}

/**
 * Sorts todos by how likely a message means them: an appointment (去牙科) comes before its reminder (15:00 去牙科), and
 * today's todos come before those of other days.
 */
const likeliestFirst = (todos: readonly Todo[], today: string): Todo[] =>
  [...todos].sort(
    (a, b) => Number(isReminder(a)) - Number(isReminder(b)) || Number(b.date === today) - Number(a.date === today),
  )

const todosIn = ({ todos, today }: MessageContext): ExistingRecord[] =>
  likeliestFirst(todos(), today).map(({ id, title, date, time }) => ({
    name: title,
    page: '[待办](/goals?seg=todos)',
    date,
    time,
    change(to) {
      if (to.name) return toolReply(renameTodo, { id, title: to.name })
      if (!to.day && !to.time) return undefined
      return toolReply(moveTodos, { ids: [id], date: to.day ?? date, time: to.time ?? time ?? undefined })
    },
    remove: () => toolReply(deleteTodo, { ids: [id] }),
    finish: () => toolReply(completeTodo, { id }),
    keepOnly: (left) => toolReply(renameTodo, { id, title: left }),
  }))

/** Matches a short break, which isn't possible: 明天不用叫我了 · 这周停一次 */
const IS_ONE_DAY = /[今明后]天(?!起|开始)|[停跳].{1,2}[次天回]/

const schedulesIn = ({ world, userId, text, clock }: MessageContext): ExistingRecord[] =>
  repeatedOf(world, userId)
    .filter(({ isOff }) => !isOff)
    .map(({ id, title, time: from }) => ({
      name: title,
      page: '[定时任务](/goals?seg=tasks&taskview=scheduled)',
      time: from,
      change({ name, time, often }) {
        const change = { ...often, ...(time && { time }), ...(name && { title: name }) }
        return Object.keys(change).length ? toolReply(changeSchedule, { id, from, change }) : undefined
      },
      remove() {
        if (IS_ONE_DAY.test(text)) return textReply(`只停一天我还不会，${quoted(title)}照常来。`)
        // 晚上八点的不用了 stops the reminder in the evening, but not the one in the morning.
        const { time } = parseDateTime(text, clock)
        return toolReply(stopSchedule, { id, only: time && from })
      },
    }))

/** Explains on which page the user can make a change that 小汐 can't make. */
export const manualChangeReply = (name: string, page: string): Reply =>
  textReply(`这个要你自己改：在${page}里点开${quoted(name)}。`)

/**
 * Matches a request to delete a habit or goal. 取消 isn't enough: it may mean only today's check-in or a break, but all
 * earlier check-ins would be deleted.
 */
const DELETES = /删|不要/

const HABITS = '[打卡](/goals?seg=habits)'
const habitsIn = ({ world, userId, text, today }: MessageContext): ExistingRecord[] =>
  habitsOf(world)
    .all(userId)
    .map(({ id, name: known }) => ({
      name: known,
      page: HABITS,
      change({ words, name, time }) {
        const weeklyTarget = /每天|天天/.test(words) ? 7 : timesAWeek(words)
        if (weeklyTarget) return toolReply(changeHabitTool, { id, weeklyTarget, reminderTime: time })
        return name || time ? toolReply(changeHabitTool, { id, name, reminderTime: time }) : undefined
      },
      remove: () => (DELETES.test(text) ? toolReply(deleteHabit, { id }) : manualChangeReply(known, HABITS)),
      finish() {
        // The check-in may be for an earlier day: 昨天忘记打卡了，补一下
        const { from: date, to } = parseDates(text, today, true) ?? {}
        return toolReply(checkInHabits, { ids: [id], date: date === to ? date : undefined })
      },
    }))

const GOALS = '[目标](/goals?seg=goals)'
const goalsIn = ({ world, userId, text, today }: MessageContext): ExistingRecord[] =>
  activeGoals(listGoals(world, userId)).map(({ id, title }) => ({
    name: title,
    page: GOALS,
    // A goal has a date, but no time of day. It can't end in the past: 两千是昨天存的 isn't about its date.
    change: ({ name, day, time }) =>
      (name || (day && day >= today)) && !time
        ? toolReply(changeGoal, { id, title: name, targetDate: day })
        : undefined,
    remove: () => (DELETES.test(text) ? toolReply(deleteGoal, { id }) : manualChangeReply(title, GOALS)),
    finish: () => toolReply(noteProgress, { id, progress: text }),
  }))

/** Words that tell the kind of record: 喝水打卡 means the habit, even if a todo has the same name. */
const KINDS: readonly [word: RegExp, knownIn: (context: MessageContext) => ExistingRecord[]][] = [
  [/打卡|补卡|习惯/, habitsIn],
  [/目标/, goalsIn],
  [/待办/, todosIn],
]

export function existingPlans(context: MessageContext): ExistingRecord[] {
  const named = KINDS.flatMap(([word, knownIn]) => (word.test(context.text) ? knownIn(context) : []))
  return named.length ? named : [todosIn, schedulesIn, habitsIn, goalsIn].flatMap((knownIn) => knownIn(context))
}

/** Matches a difference from the old amount of a bill, which isn't the new amount: 再加 5 块 · 多记了 10 块 */
const IS_DIFFERENCE = /[加减扣]|[多少].?了|便宜/

/** The user's bills. If the message names the amount of a bill (打车 20 那笔改成 28), only the bills with that amount. */
export function existingBills({ world, userId, text, today }: MessageContext): ExistingRecord[] {
  const all = billsOf(world).all(userId)
  const { before, after } = splitAtChange(text)
  // Without a word such as 改成, only an amount before 那笔 or after 不是 is the old one: 20 那笔记错了，28 · 晚饭 54 不是 45
  const sums = parseAmounts(after === text ? (/.*[这那]笔|不是.*/.exec(text)?.[0] ?? '') : before)
  const named = all.filter(({ amount }) => sums.includes(amount))
  return (named.length ? named : all).map(({ id, description, category, amount, date }) => ({
    name: description || category,
    page: '[记账](/p/finance)',
    date,
    change({ words }) {
      if (IS_DIFFERENCE.test(words.replace(description ?? '', '')))
        return questionReply('要改成什么？', quoted(description || category))
      const sum = parseAmounts(words).find((each) => each !== amount)
      if (sum) return toolReply(updateBill, { id, amount: sum })
      // The date may change instead of the amount: 打车那笔是昨天的
      const { from, to = '' } = parseDates(words, today, true) ?? {}
      return from === to && to <= today ? toolReply(updateBill, { id, date: to }) : undefined
    },
    remove: () => toolReply(deleteBills, { ids: [id] }),
  }))
}

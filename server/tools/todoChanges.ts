/** Tools that change existing todos: moving, renaming, deleting and sorting them. */
import { z } from 'zod'
import { listTitles, quoted } from '../assistant/wording.ts'
import { propose } from '../proposals/proposals.ts'
import { findOwn } from '../resources/collection.ts'
import { todosOf, type Todo } from '../resources/todos.ts'
import { openTodos } from '../todos/openTodos.ts'
import { remindOf } from '../todos/todoReminders.ts'
import { daysBetween, userClock } from '../userClock.ts'
import { moveReminders, remindersOf } from './earlyReminders.ts'
import { day, naming, time } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { cardOf } from './todoTools.ts'
import { tool } from './Tool.ts'

const ids = z.array(z.string()).min(1).max(100)

const minutesOf = (at: string): number => Number(at.slice(0, 2)) * 60 + Number(at.slice(3))

/** The new end of a moved todo, which keeps its duration. Null if it would end after midnight. */
function endAfter({ time: from, endTime }: Todo, start: string): string | null {
  if (!from || !endTime) return null
  const minutes = minutesOf(start) + minutesOf(endTime) - minutesOf(from)
  return minutes < 24 * 60 ? new Date(minutes * 60_000).toISOString().slice(11, 16) : null
}

export const moveTodos = tool({
  name: 'move_todos',
  description: '把待办改到另一天或另一个时间',
  input: z.object({
    ids,
    date: day,
    time: time.optional().describe('HH:mm，不写就还是原来的时间'),
    endTime: time.optional(),
  }),
  run({ world, userId }, { ids: asked, date, time: at, endTime }) {
    const table = todosOf(world)
    let before = 0
    const reminding = asked.flatMap((id) =>
      remindersOf(world, findOwn(table, userId, id, '待办')).map((each) => each.id),
    )
    // Reminders are moved together with their todo, so they are skipped here.
    const moved = asked.flatMap((id) => {
      if (reminding.includes(id)) return []
      const todo = { ...findOwn(table, userId, id, '待办') }
      const reminders = remindersOf(world, todo)
      const end = at && (endTime ?? endAfter(todo, at))
      const after = table.update(findOwn(table, userId, id, '待办'), { date, ...(at && { time: at, endTime: end }) })
      moveReminders(world, reminders, todo, after)
      before += reminders.length
      return after
    })
    const [first, ...others] = moved as [Todo, ...Todo[]]
    const when = nameOfDay(userClock(world, userId).day(), date)
    const reminds = moved.filter((todo) => remindOf(world, todo)).includes(first)
    const hour = first.time && !others.length ? ` ${first.time}` : ''
    const titles = listTitles(
      moved.map(({ title }) => title),
      '件',
    )
    const then = hour && reminds ? '，到时提醒你' : ''
    const also = before ? '之前的那次提醒也跟着改了。' : ''
    return { said: `${titles}改到${when}${hour && `${hour} `}了${then}。${also}`, card: cardOf(date, moved) }
  },
})

export const renameTodo = tool({
  name: 'rename_todo',
  description: '改待办的标题',
  input: z.object({ id: z.string(), title: naming }),
  run({ world, userId }, { id, title }) {
    const table = todosOf(world)
    const todo = table.update(findOwn(table, userId, id, '待办'), { title })
    return { said: `改成${quoted(title)}了。`, card: cardOf(todo.date, [todo]) }
  },
})

export const deleteTodo = tool({
  name: 'delete_todo',
  description: '删除待办，等用户确认',
  input: z.object({ ids }),
  run({ world, userId, sessionId }, { ids: asked }) {
    const meant = asked.map((id) => findOwn(todosOf(world), userId, id, '待办'))
    const todos = [...new Set(meant.flatMap((todo) => [todo, ...remindersOf(world, todo)]))]
    const titles = todos.map(({ title }) => title)
    const operations = todos.map(({ id: todoId, title }) => ({
      type: 'delete_todo',
      summary: `删除待办${quoted(title)}`,
      payload: { todoId },
    }))
    const { id: proposalId } = propose(world, userId, { sessionId, operations })
    return { said: `${listTitles(titles, '件')}删掉就找不回来了，你点了确认我才删。`, proposalId }
  },
})

const TODAY = 3
const SOON_DAYS = 3
const OLD_DAYS = 14

export const sortOverdue = tool({
  name: 'sort_overdue_todos',
  description: '给逾期的待办提一份排期建议',
  input: z.object({}),
  run({ world, userId }) {
    const today = userClock(world, userId).day()
    const daysLate = ({ date }: Todo) => daysBetween(date, today)
    const late = openTodos(world, userId)
      .filter((todo) => daysLate(todo) > 0)
      .sort((a, b) => daysLate(a) - daysLate(b))
    if (!late.length) return { said: '没有逾期的待办，节奏很稳。' }
    const first = late.filter((todo) => todo.goalId || daysLate(todo) <= SOON_DAYS).slice(0, TODAY)
    const others = late.filter((todo) => !first.includes(todo))
    const groups: [string, Todo[]][] = [
      ['今天做', first],
      ['可以顺延', others.filter((todo) => daysLate(todo) <= OLD_DAYS)],
      ['想想还要不要做', others.filter((todo) => daysLate(todo) > OLD_DAYS)],
    ]
    const parts = groups
      .filter(([, todos]) => todos.length)
      .map(([name, todos]) => {
        const lines = todos.map((todo) => `- ${quoted(todo.title)}，晚了 ${daysLate(todo)} 天`)
        return `**${name}**\n\n${lines.join('\n')}`
      })
    return { said: `有 ${late.length} 件逾期的待办，我会这样排：\n\n${parts.join('\n\n')}` }
  },
})

/** Tools for todos: listing, creating and completing them. */
import { z } from 'zod'
import { listTitles, quoted } from '../assistant/wording.ts'
import { scheduledOn } from '../cloudtasks/scheduled/tasks.ts'
import { isOpenToday } from '../plugins/habitReminders.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { findOwn } from '../resources/collection.ts'
import { goalsOf } from '../resources/goals.ts'
import { habitsOf, habitTracker } from '../resources/habits.ts'
import { newTodo, todosOf, type Todo } from '../resources/todos.ts'
import { findNotDeleted } from '../resources/trash.ts'
import { openTodos } from '../todos/openTodos.ts'
import { remindOf } from '../todos/todoReminders.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { isReminder, remindersOf, withoutReminders } from './earlyReminders.ts'
import { day, naming, time } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { saveOnce } from './saveOnce.ts'
import { tool, type ToolContext } from './Tool.ts'

const todoOut = ({ id, title, date, time: at, endTime, completed }: Todo) => ({
  id,
  title,
  date,
  time: at,
  ...(endTime && { endTime }),
  completed,
})
export const cardOf = (date: string, todos: Todo[]) => ({
  event: 'todo_created',
  card: { type: 'todo', anchorDate: date, todos },
})

export const listTodos = tool({
  name: 'list_todos',
  description: '列出一天的待办，或所有没做完的',
  input: z.object({ date: day.optional(), isOpen: z.boolean().optional().describe('不管哪天，所有没做完的') }),
  run({ world, userId }, { date = userClock(world, userId).day(), isOpen }) {
    const ofDay = () =>
      todosOf(world)
        .all(userId)
        .filter((todo) => todo.date === date)
    const todos = isOpen ? openTodos(world, userId) : ofDay()
    return { said: todos.map(({ title }) => `- ${quoted(title)}`).join('\n') || '没有待办。', data: todos.map(todoOut) }
  },
})

const newOne = z.object({
  title: naming.describe(
    '提前提醒是另一件待办，叫「10:00 牙科复查」，不在同一天就叫「1月5日牙科复查」：那件事的时间和名字，改期时才跟着改',
  ),
  date: day.optional().describe('YYYY-MM-DD，不写就是今天'),
  time: time.optional().describe('HH:mm，到点会提醒；不写就不提醒'),
  endTime: time.optional(),
})

function saveTodos(context: ToolContext, told: z.output<typeof newOne>[], goalId: string | null = null): Todo[] {
  const { world, userId, clientId = '' } = context
  const today = userClock(world, userId).day()
  const table = todosOf(world)
  const made = told.map(({ title, date = today, time: at = null, endTime = null }, order) => {
    const fields = { title, date, time: at, endTime }
    const own = clientId && order ? `${clientId}.${order}` : clientId
    return saveOnce(table, { ...context, clientId: own }, fields, () => newTodo({ ...fields, order }, goalId))
  })
  // If the user has edited the request and it asks for fewer todos now, the remaining old ones are deleted.
  const isLeft = (todo: Todo) => todo.clientId?.startsWith(`${clientId}.`) && !made.some(({ id }) => id === todo.id)
  if (clientId) for (const todo of table.all(userId)) if (isLeft(todo)) table.remove(todo)
  return made
}

export const createTodo = tool({
  name: 'create_todo',
  description: '新建待办',
  input: newOne,
  run(context, input) {
    const [todo] = saveTodos(context, [input]) as [Todo]
    const when = nameOfDay(userClock(context.world, context.userId).day(), todo.date)
    const at = todo.time ? `${when} ${todo.time}` : when
    const title = quoted(todo.title)
    const said = remindOf(context.world, todo) ? `好，${at} 提醒你${title}。` : `记下了，${at}：${title}。`
    return { said, data: todoOut(todo), card: cardOf(todo.date, [todo]) }
  },
})

export const createTodos = tool({
  name: 'create_todos',
  description: '一次新建几件待办',
  input: z.object({
    todos: z.array(newOne).min(1).max(30),
    goalId: z.string().optional().describe('它们都是为了这个目标'),
  }),
  run(context, { todos, goalId }) {
    const { world, userId } = context
    const today = userClock(world, userId).day()
    const goal = goalId && findNotDeleted(goalsOf(world), userId, goalId, '目标')
    const made = saveTodos(context, todos, goal ? goal.id : null)
    const lines = made.map((todo) => {
      const when = [
        nameOfDay(today, todo.date),
        todo.time,
        remindOf(context.world, todo) && (isReminder(todo) ? '提前提醒你' : '提醒你'),
      ]
      return `- ${when.filter(Boolean).join(' ')}：${quoted(todo.title)}`
    })
    const first = made.map(({ date }) => date).sort()[0]!
    return {
      said: `记下了 ${made.length} 件：\n\n${lines.join('\n')}`,
      data: made.map(todoOut),
      card: cardOf(first, made),
    }
  },
})

export const completeTodo = tool({
  name: 'complete_todo',
  description: '完成待办，或重新打开',
  input: z.object({ id: z.string(), completed: z.boolean().optional() }),
  run({ world, userId }, { id, completed = true }) {
    const completedAt = completed ? new Date().toISOString() : null
    const todo = todosOf(world).update(findOwn(todosOf(world), userId, id, '待办'), { completed, completedAt })
    // The reminders of a completed todo are completed, too.
    if (completed) for (const each of remindersOf(world, todo)) todosOf(world).update(each, { completed, completedAt })
    const today = userClock(world, userId).day()
    // For a todo of a later day, the reply names that day, so that the user notices if 小汐 has completed the wrong todo.
    const whose = todo.date > today ? `${nameOfDay(today, todo.date)}的` : ''
    const said = completed ? `${whose}${quoted(todo.title)}完成了，勾掉了。` : `${quoted(todo.title)}又放回待办里了。`
    return { said, data: todoOut(todo), card: cardOf(todo.date, [todo]) }
  },
})

const MAX_LINES = 12

export const tellDay = tool({
  name: 'tell_day',
  description: '说说一天的安排：待办、逾期的事和没打的卡',
  input: z.object({ date: day.optional() }),
  run({ world, userId }, { date }) {
    const today = userClock(world, userId).day()
    const asked = date ?? today
    const open = openTodos(world, userId)
    const when = nameOfDay(today, asked)
    const parts = [listed(when, linesOf(world, userId, asked, open))]
    if (asked === today) {
      const late = withoutReminders(open.filter((todo) => todo.date < today)).map(({ title }) => title)
      if (late.length) parts.push(`之前留下的：${listTitles(late, '件')}。`)
      const { describe } = habitTracker(world, userId)
      const habits = isPluginOn(world, userId, 'habits') ? habitsOf(world).all(userId) : []
      const toDo = habits.filter((habit) => isOpenToday(describe(habit), today)).map(({ name }) => name)
      if (toDo.length) parts.push(`还没打卡：${listTitles(toDo, '个')}。`)
    }
    const free = asked < today ? `${when}没有安排。` : `${when}还没有安排，时间都是你自己的。`
    const [next] = date ? [] : open.filter((todo) => todo.date > today).sort((a, b) => a.date.localeCompare(b.date))
    const ahead = next ? `接下来是${nameOfDay(today, next.date)}的${quoted(next.title)}。` : ''
    return { said: parts.filter(Boolean).join('\n\n') || free + ahead }
  },
})

const lineOf = (todo: Todo) =>
  `${todo.time ? `${todo.time} ` : ''}${isReminder(todo) ? '提醒' : ''}${quoted(todo.title)}`

/**
 * The todos and timed tasks of a day. In a list of several days, daily tasks are left out, because they would hide the
 * others.
 */
function linesOf(world: World, userId: string, date: string, open: readonly Todo[], isWithinWeek = false): string[] {
  const repeated = scheduledOn(world, userId, date).filter(({ frequency }) => !isWithinWeek || frequency !== 'daily')
  const lines = [
    ...open.filter((todo) => todo.date === date).map((todo) => ({ at: todo.time, line: lineOf(todo) })),
    ...repeated.map(({ title, time: at }) => ({ at, line: `${at} ${quoted(title)}` })),
  ]
  return lines.sort((a, b) => (a.at ?? '99').localeCompare(b.at ?? '99')).map(({ line }) => line)
}

function listed(when: string, lines: readonly string[]): string {
  if (!lines.length) return ''
  const rest = lines.length > MAX_LINES ? `\n\n还有 ${lines.length - MAX_LINES} 件。` : ''
  const shown = lines.slice(0, MAX_LINES).map((line) => `- ${line}`)
  return `${when}有 ${lines.length} 件事：\n\n${shown.join('\n')}${rest}`
}

export const tellDays = tool({
  name: 'tell_days',
  description: '说说几天里的安排',
  input: z.object({ from: day, days: z.number().int().min(2).max(31), name: z.string() }),
  run({ world, userId }, { from, days, name }) {
    const today = userClock(world, userId).day()
    const open = openTodos(world, userId)
    const dates = Array.from({ length: days }, (_, at) => dayAfter(from, at))
    const lines = dates.flatMap((date) =>
      linesOf(world, userId, date, open, true).map((line) => `${nameOfDay(today, date)} ${line}`),
    )
    return { said: listed(name, lines) || `${name}还没有安排，时间都是你自己的。` }
  },
})

export const tellDone = tool({
  name: 'tell_completed_todos',
  description: '说说几天里勾掉的待办',
  input: z.object({ from: day, to: day, name: z.string() }),
  run({ world, userId }, { from, to, name }) {
    const clock = userClock(world, userId)
    const isWithin = (date: string) => date >= from && date <= to
    const done = todosOf(world)
      .all(userId)
      .filter(({ completedAt }) => completedAt && isWithin(clock.day(completedAt)))
    return { said: listed(`${name}勾掉的`, withoutReminders(done).map(lineOf)) || `${name}没有勾掉的待办。` }
  },
})

export const tellOpen = tool({
  name: 'tell_open_todos',
  description: '说说还没做完的所有待办',
  input: z.object({}),
  run({ world, userId }) {
    const today = userClock(world, userId).day()
    const open = openTodos(world, userId).sort((a, b) => a.date.localeCompare(b.date))
    const lines = open.map((todo) => `${nameOfDay(today, todo.date)} ${lineOf(todo)}`)
    return { said: listed('待办里', lines) || '待办都做完了，没有剩下的。' }
  },
})

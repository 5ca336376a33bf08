/** Todos: what is planned for a day, a new one, one that is done. */
import { z } from 'zod'
import { isToDo } from '../plugins/habitReminders.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { findOwn } from '../resources/collection.ts'
import { habitBook, habitsOf } from '../resources/habits.ts'
import { newTodo, todosOf, type Todo } from '../resources/todos.ts'
import { openTodos } from '../steward/openTodos.ts'
import { named, quoted } from '../steward/wording.ts'
import { userClock } from '../userClock.ts'
import { day, time, words } from './fields.ts'
import { keepOnce } from './keepOnce.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool } from './Tool.ts'

const todoOut = ({ id, title, date, time: at, completed }: Todo) => ({ id, title, date, time: at, completed })
const cardOf = (date: string, todos: Todo[]) => ({
  event: 'todo_created',
  card: { type: 'todo', anchorDate: date, todos },
})

export const listTodos = tool({
  name: 'list_todos',
  about: '列出一天的待办',
  input: z.object({ date: day.optional() }),
  run({ world, userId }, { date = userClock(world, userId).day() }) {
    const todos = todosOf(world)
      .all(userId)
      .filter((todo) => todo.date === date)
    return { said: todos.map(({ title }) => `- ${quoted(title)}`).join('\n'), data: todos.map(todoOut) }
  },
})

export const createTodo = tool({
  name: 'create_todo',
  about: '新建待办',
  input: z.object({ title: words, date: day.optional(), time: time.optional(), endTime: time.optional() }),
  run(asked, { title, date, time: at = null, endTime = null }) {
    const { world, userId } = asked
    const today = userClock(world, userId).day()
    const told = { title, date: date ?? today, time: at, endTime }
    const todo = keepOnce(todosOf(world), asked, told, () => newTodo(told, null))
    const when = nameOfDay(today, todo.date)
    const said = at ? `好，${when} ${at} 提醒你${quoted(title)}。` : `记下了，${when}：${quoted(title)}。`
    return { said, data: todoOut(todo), card: cardOf(todo.date, [todo]) }
  },
})

export const completeTodo = tool({
  name: 'complete_todo',
  about: '完成待办，或重新打开',
  input: z.object({ id: z.string(), completed: z.boolean().optional() }),
  run({ world, userId }, { id, completed = true }) {
    const completedAt = completed ? new Date().toISOString() : null
    const todo = todosOf(world).update(findOwn(todosOf(world), userId, id, '待办'), { completed, completedAt })
    const said = completed ? `${quoted(todo.title)}完成了，勾掉了。` : `${quoted(todo.title)}又放回待办里了。`
    return { said, data: todoOut(todo), card: cardOf(todo.date, [todo]) }
  },
})

const MOST_LINES = 12

export const tellDay = tool({
  name: 'tell_day',
  about: '说说一天的安排：待办、逾期的事和没打的卡',
  input: z.object({ date: day.optional() }),
  run({ world, userId }, { date }) {
    const today = userClock(world, userId).day()
    const asked = date ?? today
    const open = openTodos({ world, userId })
    const lines = open
      .filter((todo) => todo.date === asked)
      .map(({ time: at, title }) => `- ${at ? `${at} ` : ''}${quoted(title)}`)
    const when = nameOfDay(today, asked)
    const parts = [lines.length ? `${when}有 ${lines.length} 件事：\n\n${lines.slice(0, MOST_LINES).join('\n')}` : '']
    if (lines.length > MOST_LINES) parts.push(`还有 ${lines.length - MOST_LINES} 件。`)
    if (asked === today) {
      const late = open.filter((todo) => todo.date < today).map(({ title }) => title)
      if (late.length) parts.push(`之前留下的：${named(late, '件')}。`)
      const { describe } = habitBook(world, userId)
      const habits = isPluginOn(world, userId, 'habits') ? habitsOf(world).all(userId) : []
      const toDo = habits.filter((habit) => isToDo(describe(habit), today)).map(({ name }) => name)
      if (toDo.length) parts.push(`还没打卡：${named(toDo, '个')}。`)
    }
    return { said: parts.filter(Boolean).join('\n\n') || `${when}还没有安排，时间都是你自己的。` }
  },
})

/** Says at its hour what 小汐 was asked to remind of. Whoever only plans a time in the app has asked for nothing. */
import { quoted, reminderOf } from '../assistant/wording.ts'
import { addMessage, messagesOf } from '../messages.ts'
import { todosOf, type Todo } from '../resources/todos.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

interface Reminder {
  todoId: string
  /** Day and hour of what was said; a todo that is put off is told of again. */
  saidFor?: string
}

const remindersOf = (world: World) => world.records.table<Reminder>('todoReminders')

/** Whether the hour is still to come. */
export function remindOf(world: World, { userId, id: todoId, date, time }: Todo): boolean {
  if (!time || userClock(world, userId).at(date, time) <= Date.now()) return false
  const reminders = remindersOf(world)
  if (!reminders.all(userId).some((each) => each.todoId === todoId)) reminders.insert(userId, { todoId })
  return true
}

export function remindOfTodos(world: World, now: number): void {
  const reminders = remindersOf(world)
  for (const reminder of reminders.everyone()) {
    const { userId, todoId, saidFor } = reminder
    const todo = todosOf(world).find(userId, todoId)
    if (!todo || todo.completed) {
      reminders.remove(reminder)
      continue
    }
    const { date, time, title } = todo
    const hour = `${date} ${time}`
    if (!time || saidFor === hour) continue
    const clock = userClock(world, userId)
    const due = clock.at(date, time)
    if (due > now) continue
    // Before the note of it: a server that dies between the two neither stays silent nor says it twice.
    const id = `reminder_${todoId}_${hour.replace(/\D/g, '')}`
    if (!messagesOf(world).find(userId, id))
      addMessage(world, userId, {
        id,
        role: 'assistant',
        content: reminderOf(quoted(title), clock, due, now),
        noticeType: 'todo_reminder',
      })
    reminders.update(reminder, { saidFor: hour })
  }
}

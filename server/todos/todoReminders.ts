/**
 * Reminds the user at the time of a todo, if 小汐 has created or moved that todo. Todos that the user has only entered
 * in the app get no reminder.
 */
import { quoted, reminderText } from '../assistant/wording.ts'
import { addMessage, messagesOf } from '../messages.ts'
import { todosOf, type Todo } from '../resources/todos.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

interface Reminder {
  todoId: string
  /**
   * The date and time for which the user was last reminded. If the todo is moved to another time, the user is reminded
   * again.
   */
  saidFor?: string
}

const remindersOf = (world: World) => world.records.table<Reminder>('todoReminders')

/** Asks for a reminder at the time of the todo. Returns false if that time has already passed. */
export function remindOf(world: World, { userId, id: todoId, date, time }: Todo): boolean {
  if (!time || userClock(world, userId).at(date, time) <= Date.now()) return false
  const reminders = remindersOf(world)
  if (!reminders.all(userId).some((each) => each.todoId === todoId)) reminders.insert(userId, { todoId })
  return true
}

export function remindOfTodos(world: World, now: number): void {
  const reminders = remindersOf(world)
  for (const reminder of reminders.ofAllUsers()) {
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
    // The message is saved first, so that it isn't lost if the server is killed before `saidFor` is saved. The server
    // then tries again, and the message's fixed id prevents a second one.
    const id = `reminder_${todoId}_${hour.replace(/\D/g, '')}`
    if (!messagesOf(world).find(userId, id))
      addMessage(world, userId, {
        id,
        role: 'assistant',
        content: reminderText(quoted(title), clock, due, now),
        noticeType: 'todo_reminder',
      })
    reminders.update(reminder, { saidFor: hour })
  }
}

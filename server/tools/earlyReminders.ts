/**
 * The user can be reminded of a todo in advance. Such a reminder is stored as another todo, whose title begins with the
 * day or time of the todo that it announces: 1月2日打疫苗 · 15:00 开会
 */
import { todosOf, type Todo } from '../resources/todos.ts'
import { dayAfter, daysBetween, dayText, userClock } from '../userClock.ts'
import type { World } from '../World.ts'

type Moment = Pick<Todo, 'title' | 'date'> & { time?: string | null }

const MOMENT = /^(?:\d{1,2}月\d{1,2}日|\d{2}:\d{2} )/

/** A reminder is recognised by its title, because it has no other mark. */
export const isReminder = ({ title }: { title: string }): boolean => MOMENT.test(title)

/** The title without what follows the comma, such as the place: 开会，三楼会议室 */
const nameOf = ({ title }: { title: string }): string => title.split('，')[0]!

export const reminderTitle = (todo: Moment, onDay: string): string =>
  `${todo.date === onDay && todo.time ? `${todo.time} ` : dayText(todo.date)}${nameOf(todo)}`

const isReminderOf = (todo: Todo, due: Todo): boolean =>
  isReminder(todo) && todo.title.replace(MOMENT, '') === nameOf(due)

/**
 * Removes every reminder whose todo is also in the list. Used for lists of todos whose time is over, where the reminder
 * would only repeat the todo.
 */
export const withoutReminders = (todos: readonly Todo[]): Todo[] =>
  todos.filter((todo) => !todos.some((due) => isReminderOf(todo, due)))

/**
 * Matches the title of an alarm that was created together with its todo, such as 出门 in 两点接我妈出院，一点叫我出门.
 */
const TO_GET_READY = /^(?:起床|起来|出门|出发|动身|下楼|时间到了)/
const TOGETHER_MS = 2000
const isAlarmFor = (todo: Todo, due: Todo): boolean =>
  todo.id !== due.id &&
  TO_GET_READY.test(todo.title) &&
  todo.date === due.date &&
  (todo.time ?? '99') < (due.time ?? '') &&
  Math.abs(Date.parse(todo.createdAt) - Date.parse(due.createdAt)) < TOGETHER_MS

export const remindersOf = (world: World, due: Todo): Todo[] =>
  todosOf(world)
    .all(due.userId)
    .filter((todo) => !todo.completed && todo.date <= due.date && (isReminderOf(todo, due) || isAlarmFor(todo, due)))

/** Moves the reminders of a todo that was moved. The time between a reminder and its todo stays the same. */
export function moveReminders(world: World, reminders: readonly Todo[], from: Todo, to: Todo): void {
  const clock = userClock(world, to.userId)
  const later = from.time && to.time ? clock.at(to.date, to.time) - clock.at(from.date, from.time) : 0
  for (const todo of reminders) {
    const moment = later && todo.time ? clock.at(todo.date, todo.time) + later : 0
    const date = moment ? clock.day(moment) : dayAfter(todo.date, daysBetween(from.date, to.date))
    const title = isReminder(todo) ? reminderTitle(to, date) : todo.title
    todosOf(world).update(todo, { date, title, ...(moment && { time: clock.time(moment) }) })
  }
}

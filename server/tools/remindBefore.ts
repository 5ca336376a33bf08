/** A todo that reminds of another one before it is due, and names that moment: 1月2日打疫苗 · 15:00 开会 */
import { todosOf, type Todo } from '../resources/todos.ts'
import { dayAfter, daysBetween, dayText, userClock } from '../userClock.ts'
import type { World } from '../World.ts'

type Moment = Pick<Todo, 'title' | 'date'> & { time?: string | null }

const MOMENT = /^(?:\d{1,2}月\d{1,2}日|\d{2}:\d{2} )/

/** By its name: it stands beside what it reminds of, and looks like that. */
export const isReminder = ({ title }: { title: string }): boolean => MOMENT.test(title)

/** Without the place: 开会，三楼会议室 */
const nameOf = ({ title }: { title: string }): string => title.split('，')[0]!

export const titleBefore = (todo: Moment, onDay: string): string =>
  `${todo.date === onDay && todo.time ? `${todo.time} ` : dayText(todo.date)}${nameOf(todo)}`

/** Those that remind of this one, perhaps with something to be done for it: 1月2日家长会，准备发言稿 */
export const isReminderOf = (todo: { title: string }, due: { title: string }): boolean => {
  const words = todo.title.replace(MOMENT, '')
  return words !== todo.title && (words === nameOf(due) || words.startsWith(`${nameOf(due)}，`))
}

/** 两点接我妈出院，一点叫我出门 makes both in one go. */
const TO_GET_READY = /^(?:起床|起来|出门|出发|动身|下楼|时间到了)/
const TOGETHER_MS = 2000
const isAlarmOf = (alarm: Todo, { id, date, time, createdAt }: Todo): boolean =>
  alarm.id !== id &&
  TO_GET_READY.test(alarm.title) &&
  alarm.date === date &&
  !!alarm.time &&
  !!time &&
  alarm.time < time &&
  Math.abs(Date.parse(alarm.createdAt) - Date.parse(createdAt)) < TOGETHER_MS

export const remindersOf = (world: World, todo: Todo): Todo[] =>
  todosOf(world)
    .all(todo.userId)
    .filter((each) => !each.completed && each.date <= todo.date && (isReminderOf(each, todo) || isAlarmOf(each, todo)))

/** What was put off is reminded of as long before as it was. */
export function moveReminders(world: World, reminders: readonly Todo[], from: Todo, to: Todo): void {
  const clock = userClock(world, to.userId)
  const later = from.time && to.time ? clock.at(to.date, to.time) - clock.at(from.date, from.time) : 0
  for (const todo of reminders) {
    const moment = later && todo.time ? clock.at(todo.date, todo.time) + later : 0
    const date = moment ? clock.day(moment) : dayAfter(todo.date, daysBetween(from.date, to.date))
    const deed = todo.title.replace(MOMENT, '').slice(nameOf(from).length)
    const title = isReminder(todo) ? `${titleBefore(to, date)}${deed}` : todo.title
    todosOf(world).update(todo, { date, title, ...(moment && { time: clock.time(moment) }) })
  }
}

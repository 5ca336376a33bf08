/** Suggests a timed task for a todo that the user enters again and again. The user confirms or dismisses it. */
import { quoted } from '../assistant/wording.ts'
import { describeSchedule, readSchedule } from '../cloudtasks/scheduled/schedule.ts'
import { slotsLeft } from '../cloudtasks/scheduled/tasks.ts'
import { insertOnce, knownClientIds } from '../resources/collection.ts'
import { isCovered, openSuggestions, suggestionsOf } from '../resources/proactive.ts'
import { todosOf } from '../resources/todos.ts'
import { validTimeOr } from '../settings/assistantSettings.ts'
import { dayAfter } from '../userClock.ts'
import type { RoutineRun } from './dailyRoutines.ts'

/** How many suggestions can wait for the user's answer, for each level of 主动强度. */
const MOST: Partial<Record<string, number>> = { quiet: 1, balanced: 2, active: 4 }

export function suggestTimedTasks(run: RoutineRun): boolean {
  const { world, userId, settings } = run
  // A dismissed suggestion never comes back, and neither does one whose task the user has deleted.
  const known = knownClientIds(suggestionsOf(world), userId)
  const most = Math.min(MOST[settings.proactivityLevel] ?? 2, slotsLeft(world, userId))
  const suggestions = repeatedTodos(run)
    .filter(({ title }) => !known.has(keyOf(title)) && !isCovered(world, userId, title))
    .slice(0, Math.max(most - openSuggestions(world, userId).length, 0))
  for (const { title, days, ...schedule } of suggestions)
    insertOnce(suggestionsOf(world), userId, {
      clientId: keyOf(title),
      reason: `最近四周有 ${days} 天的待办里都有${quoted(title)}`,
      suggestion: { title, ...schedule, scheduleText: describeSchedule(readSchedule(schedule)) },
    })
  return suggestions.length > 0
}

const keyOf = (title: string): string => `todo:${title}`

const WEEKS = 4

/**
 * The todos that the user has entered for the same weekdays in at least three of the last four weeks, and for no other
 * days. Todos with the same title but different times are counted separately.
 */
function repeatedTodos({ world, userId, day }: RoutineRun) {
  const daysOf = new Map<string, Set<string>>()
  for (const { title, time, date, clientId } of todosOf(world).all(userId)) {
    const key = JSON.stringify([title.trim(), validTimeOr('09:00', time)])
    // Todos without a `clientId` were created by the server, for example for a task of the growth system.
    if (clientId && title.trim() && date >= dayAfter(day, -7 * WEEKS) && date < day)
      daysOf.set(key, (daysOf.get(key) ?? new Set()).add(date))
  }
  return [...daysOf].flatMap(([key, days]) => {
    const [title, time] = JSON.parse(key) as [string, string]
    const weekdays = [...days].map((date) => new Date(date).getUTCDay())
    const daysOfWeek = [...new Set(weekdays)]
    const isRegular = daysOfWeek.every((each) => weekdays.filter((other) => other === each).length >= WEEKS - 1)
    const frequency = daysOfWeek.length === 7 ? 'daily' : 'weekly'
    return isRegular ? [{ title, days: days.size, frequency, daysOfWeek, time }] : []
  })
}

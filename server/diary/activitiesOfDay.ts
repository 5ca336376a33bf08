/** What a user did on a day: todos, habits, workouts and relaxation exercises, oldest first. */
import { habitsOf } from '../resources/habits.ts'
import { todosOf } from '../resources/todos.ts'
import { userClock } from '../userClock.ts'
import { coursesOf, sessionsOf } from '../wellbeing/courses/courses.ts'
import { PRACTICES } from '../wellbeing/practices.ts'
import type { World } from '../World.ts'
import type { Entry } from './composeDay.ts'

/** Shorter workouts were given up at once, and don't count. */
const MIN_SECONDS = 60

export function activitiesOfDay(world: World, userId: string, day: string): Entry[] {
  const clock = userClock(world, userId)
  const workouts = sessionsOf(world)
    .all(userId)
    .filter(({ date, createdAt }) => (date || clock.day(createdAt)) === day)
    .filter(({ completed, actualSeconds }) => completed || actualSeconds >= MIN_SECONDS)
  // A workout that was planned as a todo is listed once, with its duration.
  const trained = new Set(workouts.map(({ todoId }) => todoId))
  const todos = todosOf(world)
    .all(userId)
    .filter(({ id, completedAt }) => completedAt && clock.day(completedAt) === day && !trained.has(id))
  const checkIns = world.records
    .table<{ habitId: string; date: string }>('habitCheckIns')
    .all(userId)
    .filter(({ date }) => date === day)
  const practices = world.records
    .table<{ exerciseId: string; durationSeconds: number; endedAt: string }>('relaxationSessions')
    .all(userId)
    .filter(({ endedAt }) => clock.day(endedAt) === day)

  // A habit or course that was deleted permanently has no name any more. Its entries are filtered out below.
  const deeds = [
    ...todos.map(({ title, completedAt }) => ({ kind: 'todo' as const, words: title, moment: completedAt! })),
    ...checkIns.map(({ habitId, createdAt }) => ({
      kind: 'habit' as const,
      words: habitsOf(world).find(userId, habitId)?.name,
      moment: createdAt,
    })),
    ...workouts.map(({ planId, actualSeconds, createdAt }) => ({
      kind: 'workout' as const,
      words: coursesOf(world).find(userId, planId)?.title,
      moment: createdAt,
      seconds: actualSeconds,
    })),
    ...practices.map(({ exerciseId, durationSeconds, endedAt }) => ({
      kind: 'practice' as const,
      words: PRACTICES.find(({ id }) => id === exerciseId)?.title,
      moment: endedAt,
      seconds: durationSeconds,
    })),
  ]
  return deeds
    .map((deed) => ({ ...deed, words: (deed.words ?? '').replace(/\s+/g, ' ').trim() }))
    .filter(({ words }) => words)
    .sort((a, b) => a.moment.localeCompare(b.moment))
}

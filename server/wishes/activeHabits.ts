import { habitBook, habitsOf, type Habit } from '../resources/habits.ts'
import { LONGEST_NAME } from './listenTo.ts'
import type { Hearing } from './Wish.ts'

interface Habits {
  habits: Habit[]
  /** On which days one was checked in. */
  daysOf: (id: string) => ReadonlySet<string>
}

/** Those that can be checked in. */
export function activeHabits({ world, userId }: Hearing): Habits {
  const { describe, daysOf } = habitBook(world, userId)
  const habits = habitsOf(world)
    .all(userId)
    .filter((habit) => habit.name.length <= LONGEST_NAME && describe(habit).isActive)
  return { habits, daysOf }
}

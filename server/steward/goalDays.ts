/** The time of a goal, by its user's calendar. */
import { listGoals, type Goal } from '../resources/goals.ts'
import { daysBetween, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'

/** Days are kept as such, or as a moment. */
const dayOf = (clock: UserClock, value: string | null | undefined): string | undefined => {
  if (!value || Number.isNaN(Date.parse(value))) return undefined
  return value.length > 10 ? clock.day(value) : value
}

/** The last day still counts: 0 on it, below 0 once the goal is over, nothing for one without an end. */
export function daysLeftOf({ targetDate }: Goal, clock: UserClock, day: string): number | undefined {
  const end = dayOf(clock, targetDate)
  return end === undefined ? undefined : daysBetween(day, end)
}

export const hasBegun = ({ createdDate }: Goal, clock: UserClock, day: string): boolean =>
  (dayOf(clock, createdDate) ?? '') <= day

/** Neither reached, nor paused, nor deleted, nor over. */
export const goalsUnderWay = (world: World, userId: string, clock: UserClock, day: string): Goal[] =>
  listGoals(world, userId).filter((goal) => goal.isActive && (daysLeftOf(goal, clock, day) ?? 0) >= 0)

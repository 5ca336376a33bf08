/** Which goals are active, and how many days they have left in the user's time zone. */
import { asText } from '../http/readRequest.ts'
import { listGoals, type Goal } from '../resources/goals.ts'
import { dayOf, daysBetween, type UserClock } from '../userClock.ts'
import type { RoutineRun } from './dailyRoutines.ts'

/** The number of days until the end of the goal: 0 on its last day, negative after that. */
export function daysLeftOf({ targetDate }: Goal, clock: UserClock, day: string): number {
  const end = dayOf(clock, targetDate)
  return end === undefined ? Infinity : daysBetween(day, end)
}

export const isWithinDates = (goal: Goal, clock: UserClock, day: string): boolean =>
  (dayOf(clock, goal.createdDate) ?? '') <= day && daysLeftOf(goal, clock, day) >= 0

/** The goals that have begun and aren't reached, paused, deleted or over. */
export const goalsUnderWay = ({ world, userId, clock, day }: RoutineRun): Goal[] =>
  listGoals(world, userId).filter((goal) => goal.isActive && isWithinDates(goal, clock, day))

/** The texts of the key results that aren't completed, without those whose text the user has deleted. */
export const openSteps = ({ keyResults }: Goal): string[] =>
  keyResults.flatMap(({ completed, text }) => (completed ? [] : asText(text).trim() || []))

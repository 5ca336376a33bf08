/** Where a goal stands, by its user's calendar. */
import { asText } from '../http/readRequest.ts'
import { listGoals, type Goal } from '../resources/goals.ts'
import { dayOf, daysBetween, type UserClock } from '../userClock.ts'
import type { Turn } from './duties.ts'

/** The last day still counts: 0 on it, below 0 once the goal is over. */
export function daysLeftOf({ targetDate }: Goal, clock: UserClock, day: string): number {
  const end = dayOf(clock, targetDate)
  return end === undefined ? Infinity : daysBetween(day, end)
}

export const isItsTime = (goal: Goal, clock: UserClock, day: string): boolean =>
  (dayOf(clock, goal.createdDate) ?? '') <= day && daysLeftOf(goal, clock, day) >= 0

/** Neither reached, nor paused, nor deleted, nor over. */
export const goalsUnderWay = ({ world, userId, clock, day }: Turn): Goal[] =>
  listGoals(world, userId).filter((goal) => goal.isActive && isItsTime(goal, clock, day))

export const openSteps = ({ keyResults }: Goal): string[] =>
  keyResults.flatMap(({ completed, text }) => (completed ? [] : asText(text).trim() || []))

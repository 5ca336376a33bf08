/**
 * Writes the insight about the last two weeks and the milestones, which the star graph shows. No message is sent about
 * them.
 */
import { hasWrittenLately, writeInsight } from '../graph/insights.ts'
import { collectMilestones } from '../graph/milestones.ts'
import type { RoutineRun } from './dailyRoutines.ts'

export function createInsight({ world, userId, now, key }: RoutineRun): boolean {
  collectMilestones(world, userId)
  if (!hasWrittenLately(world, userId, now)) return false
  writeInsight(world, userId, now, key)
  return true
}

/**
 * Collects the user's milestones, and writes an insight about the last two weeks. The star graph shows both. The user
 * gets no message about them.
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

/**
 * Writes the insight about the last two weeks and the milestones, which the star map shows. No message is sent about
 * them.
 */
import { hasWrittenLately, writeInsight } from '../graph/insights.ts'
import { distil } from '../graph/milestones.ts'
import type { DutyRun } from './duties.ts'

export function bringInsight({ world, userId, now, key }: DutyRun): boolean {
  distil(world, userId)
  if (!hasWrittenLately(world, userId, now)) return false
  writeInsight(world, userId, now, key)
  return true
}

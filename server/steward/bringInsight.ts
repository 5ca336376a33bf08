/** What the last two weeks say together stands in the star map, with the moments worth keeping. No message tells of it. */
import { hasWrittenLately, writeInsight } from '../graph/insights.ts'
import { distil } from '../graph/milestones.ts'
import type { Turn } from './duties.ts'

export function bringInsight({ world, userId, now, key }: Turn): boolean {
  distil(world, userId)
  if (!hasWrittenLately(world, userId, now)) return false
  writeInsight(world, userId, now, key)
  return true
}

/** Until when a goal runs, and the days that lie behind somebody who looks back. */
import type { UserClock } from '../../userClock.ts'
import { findDays } from './findDays.ts'
import type { Days } from './namedDays.ts'
import { dayWithin } from './readLength.ts'

/** 六月底前考过驾照 · 三个月读完十二本书 */
export function readEnd(text: string, clock: UserClock): string | undefined {
  const today = clock.day()
  const named = findDays(text, today)?.to
  return named && named > today ? named : dayWithin(text, today)
}

/** 去年夏天在海边的照片: the days, and what is said besides. */
export function readSpan(text: string, clock: UserClock): (Days & { rest: string }) | undefined {
  const days = findDays(text, clock.day(), true)
  return days && { from: days.from, to: days.to, rest: text.replace(days.said, '') }
}

/** Reads the end date of a goal, and the past period that a question is about. */
import type { UserClock } from '../../userClock.ts'
import { findDays } from './findDays.ts'
import type { Days } from './namedDays.ts'
import { dayWithin } from './readLength.ts'

/** The end date in 六月底前考过驾照 or 三个月读完十二本书. */
export function readEnd(text: string, clock: UserClock): string | undefined {
  const today = clock.day()
  const named = findDays(text, today)?.to
  return named && named > today ? named : dayWithin(text, today)
}

/** The period in a text such as 去年夏天在海边的照片, and the rest of the text. */
export function readSpan(text: string, clock: UserClock): (Days & { rest: string }) | undefined {
  const days = findDays(text, clock.day(), true)
  return days && { from: days.from, to: days.to, rest: text.replace(days.said, '') }
}

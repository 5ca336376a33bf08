/** Reads the end date of a goal, and the past period that a question is about. */
import type { UserClock } from '../../userClock.ts'
import type { DateRange } from './holidays.ts'
import { parseDates } from './parseDates.ts'
import { endOfPeriod } from './parseDuration.ts'

/** The end date in 六月底前考过驾照 or 三个月读完十二本书. */
export function parseEndDate(text: string, clock: UserClock): string | undefined {
  const today = clock.day()
  const named = parseDates(text, today)?.to
  return named && named > today ? named : endOfPeriod(text, today)
}

/** The period in a text such as 去年夏天在海边的照片, and the rest of the text. */
export function parsePeriod(text: string, clock: UserClock): (DateRange & { rest: string }) | undefined {
  const days = parseDates(text, clock.day(), true)
  return days && { from: days.from, to: days.to, rest: text.replace(days.said, '') }
}

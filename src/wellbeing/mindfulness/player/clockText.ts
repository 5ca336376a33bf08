import { twoDigits } from '@/records/planning/focus/ring/durations'

/** Seconds as "04:25"; the minutes go on after 59. */
export const clockText = (seconds: number): string =>
  `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`

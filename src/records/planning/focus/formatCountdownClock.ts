import { twoDigits } from '@/core/text/twoDigits'

/** Seconds as a clock: "24:59", from one hour on "1:02:05". */
export function formatCountdownClock(seconds: number): string {
  const whole = Math.max(0, Math.ceil(seconds))
  const hours = Math.floor(whole / 3600)
  const rest = `${twoDigits(Math.floor(whole / 60) % 60)}:${twoDigits(whole % 60)}`
  return hours ? `${hours}:${rest}` : rest
}

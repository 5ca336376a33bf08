/*
 * Turns workout types and health figures into the short texts shown to the user. The number
 * formats round to whole units before they split or choose a unit, so that no part can reach 60.
 */
import { twoDigits } from '@/core/text/twoDigits'

const WORKOUT_TYPES: Partial<Record<string, string>> = {
  outdoor_running: '户外跑步',
  indoor_running: '室内跑步',
  walking: '健走',
  cycling: '骑行',
  outdoor_cycling: '户外骑行',
  indoor_cycling: '室内骑行',
  swimming: '游泳',
  hiking: '徒步',
  rope_skipping: '跳绳',
}

/**
 * A type without a translation is shown as it is.
 */
export const workoutLabel = (type: string): string => WORKOUT_TYPES[type] ?? type

/** 443 → 7 小时 23 分 */
export function minutesText(minutes: number): string {
  const whole = Math.round(minutes)
  const hours = Math.floor(whole / 60)
  return hours ? `${hours} 小时 ${whole % 60} 分` : `${whole} 分钟`
}

export function distanceText(metres: number): string {
  // The rounded value chooses the unit: 999.6 becomes 1000 and is written as "1.00 km", not "1000
  // m".
  const whole = Math.round(metres)
  return whole < 1000 ? `${whole} m` : `${(metres / 1000).toFixed(2)} km`
}

/** 330 → 5'30" */
export function paceText(seconds: number): string {
  const whole = Math.round(seconds)
  return `${Math.floor(whole / 60)}'${twoDigits(whole % 60)}"`
}

/** 2026-03-06 → 3/6. Not parsed with `Date`, which would return the day before in American time zones. */
export const dayLabel = (day: string): string => day.split('-').slice(1).map(Number).join('/')

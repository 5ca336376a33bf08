export type DurationUnit = 'minutes' | 'seconds'

export const REST_MAX_MINUTES = 30
export const MAX_SECONDS = 59

export const unitOf = (total: number, unit: DurationUnit): number =>
  unit === 'minutes' ? Math.floor(total / 60) : total % 60

/**
 * Replaces the minutes or the seconds of a duration. The result is at least 1, because a countdown of 0 seconds would
 * end at once.
 */
export function withUnit(total: number, unit: DurationUnit, value: number, max: number): number {
  const given = Math.min(max, Math.max(0, value))
  const next = unit === 'minutes' ? given * 60 + (total % 60) : Math.floor(total / 60) * 60 + given
  return Math.max(1, next)
}

/** The time for a position on the ring, clockwise from the top. `x` and `y` are relative to its centre. */
export function secondsAtAngle(x: number, y: number, reference: number): number {
  const turn = (Math.atan2(x, -y) / (2 * Math.PI) + 1) % 1
  return Math.min(reference, Math.max(1, Math.round(turn * reference)))
}

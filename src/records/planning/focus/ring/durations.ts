export type DurationUnit = 'minutes' | 'seconds'

export const REST_MAX_MINUTES = 30
export const SECONDS_MAX = 59

export const unitOf = (total: number, unit: DurationUnit): number =>
  unit === 'minutes' ? Math.floor(total / 60) : total % 60

/** A length with one of its two numbers changed. A countdown of nothing would end before it began. */
export function withUnit(total: number, unit: DurationUnit, value: number, max: number): number {
  const given = Math.min(max, Math.max(0, value))
  const next = unit === 'minutes' ? given * 60 + (total % 60) : Math.floor(total / 60) * 60 + given
  return Math.max(1, next)
}

/** The time at a place on the ring, clockwise from its top. */
export function secondsAtAngle(x: number, y: number, reference: number): number {
  const turn = (Math.atan2(x, -y) / (2 * Math.PI) + 1) % 1
  return Math.min(reference, Math.max(1, Math.round(turn * reference)))
}

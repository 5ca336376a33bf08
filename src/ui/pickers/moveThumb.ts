export interface SliderRange {
  min: number
  max: number
  step: number
}

/** The values after one thumb was moved. It snaps to a step and stays at least one step away from the other thumb. */
export function moveThumb(values: readonly number[], thumb: number, wanted: number, range: SliderRange): number[] {
  const { min, max, step } = range
  const low = thumb > 0 ? values[thumb - 1]! + step : min
  const high = thumb < values.length - 1 ? values[thumb + 1]! - step : max
  const onStep = min + Math.round((wanted - min) / step) * step
  const next = Math.min(high, Math.max(low, onStep))
  // Removes rounding errors: steps of 0.05 add up to 0.15000000000000002.
  return values.map((value, at) => (at === thumb ? Number(next.toFixed(6)) : value))
}

/** The thumb that a press on the track moves: the nearer one, or the first if both are equally near. */
export const nearestThumb = (values: readonly number[], wanted: number): number =>
  values.length > 1 && Math.abs(values[1]! - wanted) < Math.abs(values[0]! - wanted) ? 1 : 0

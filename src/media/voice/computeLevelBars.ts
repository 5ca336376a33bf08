const BARS = 9
const QUIET = 0.05
const SNAP = 0.005

/** The middle bar shows the level; those beside it fall off like a bell. */
const WEIGHTS = Array.from({ length: BARS }, (_, bar) => Math.exp(-2 * ((bar - 4) / 4) ** 2))

export const IDLE_LEVELS: readonly number[] = Array.from({ length: BARS }, () => QUIET)

/** The next heights of the level bars. The same list comes back when none has moved. */
export function computeLevelBars(samples: Float32Array, previous: readonly number[]): readonly number[] {
  const meanSquare = samples.reduce((sum, sample) => sum + sample * sample, 0) / (samples.length || 1)
  const level = Math.sqrt(Math.min(1, Math.max(0, (Math.sqrt(meanSquare) - 0.004) / 0.156)))
  const next = WEIGHTS.map((weight, bar) => {
    const from = previous[bar] ?? QUIET
    const target = Math.max(QUIET, level * weight)
    // Up at once, down gently.
    const moved = from + (target - from) * (target > from ? 0.75 : 0.4)
    return Math.abs(moved - target) <= SNAP ? target : moved
  })
  return next.some((height, bar) => height !== previous[bar]) ? next : previous
}

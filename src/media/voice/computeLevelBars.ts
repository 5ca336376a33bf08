const BARS = 9
const QUIET = 0.05
const SNAP = 0.005

/** The middle bar shows the full level, the bars beside it less and less, like a bell curve. */
const WEIGHTS = Array.from({ length: BARS }, (_, bar) => Math.exp(-2 * ((bar - 4) / 4) ** 2))

export const IDLE_LEVELS: readonly number[] = Array.from({ length: BARS }, () => QUIET)

/** Computes the next heights of the level bars. Returns `previous` itself when no bar has moved. */
export function computeLevelBars(samples: Float32Array, previous: readonly number[]): readonly number[] {
  const meanSquare = samples.reduce((sum, sample) => sum + sample * sample, 0) / (samples.length || 1)
  const level = Math.sqrt(Math.min(1, Math.max(0, (Math.sqrt(meanSquare) - 0.004) / 0.156)))
  const next = WEIGHTS.map((weight, bar) => {
    const from = previous[bar] ?? QUIET
    const target = Math.max(QUIET, level * weight)
    // Bars rise quickly and fall slowly.
    const moved = from + (target - from) * (target > from ? 0.75 : 0.4)
    return Math.abs(moved - target) <= SNAP ? target : moved
  })
  return next.some((height, bar) => height !== previous[bar]) ? next : previous
}

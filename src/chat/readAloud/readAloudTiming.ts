/** The length and the duration of each chunk. Until a chunk is loaded, its duration is estimated from its length. */
export interface ReadAloudTiming {
  chars: readonly number[]
  /** Seconds; 0 until measured. */
  durations: readonly number[]
}

export const EMPTY_READ_ALOUD_TIMING: ReadAloudTiming = { chars: [], durations: [] }

const SECONDS_PER_CHAR = 0.2

export function recordChunkDuration(timing: ReadAloudTiming, index: number, duration: number): ReadAloudTiming {
  if (!(duration > 0) || timing.durations[index] === duration) return timing
  const length = Math.max(timing.durations.length, index + 1)
  const durations = Array.from({ length }, (_, at) => (at === index ? duration : (timing.durations[at] ?? 0)))
  return { ...timing, durations }
}

const sum = (numbers: readonly number[]): number => numbers.reduce((total, each) => total + each, 0)

export function estimateReadAloudTiming({ chars, durations }: ReadAloudTiming) {
  const length = Math.max(chars.length, durations.length)
  const knownChars = sum(chars.filter((_, index) => durations[index]))
  const rate = knownChars > 0 ? sum(durations) / knownChars : SECONDS_PER_CHAR
  const chunkSeconds = Array.from({ length }, (_, index) => durations[index] || (chars[index] ?? 0) * rate)
  return {
    chunkSeconds,
    chunkOffsets: chunkSeconds.map((_, index) => sum(chunkSeconds.slice(0, index))),
    totalSeconds: sum(chunkSeconds),
  }
}

import type { WorkoutPlan, WorkoutStep } from '@/services/WorkoutApi'

/** One timed part of a workout. */
export interface WorkoutSegment {
  kind: 'prep' | 'work' | 'rest'
  stepIndex: number
  /** The index of the set within its step. */
  setIndex: number
  /** In seconds. 0 if the step has no preparation time. */
  duration: number
}

const secondsPerRep = ({ durationSeconds }: WorkoutStep): number => Math.max(1, durationSeconds ?? 3)
export const targetReps = ({ reps }: WorkoutStep): number => Math.max(1, reps ?? 1)
export const setsOf = ({ sets }: WorkoutStep): number => Math.max(1, sets ?? 1)

const workSeconds = (step: WorkoutStep): number =>
  Math.max(1, step.type === 'reps' ? Math.round(targetReps(step) * secondsPerRep(step)) : (step.durationSeconds ?? 30))

/** The segments of the whole course or of one step. A rest follows every set of a step except the last one. */
export function buildSegments({ steps, restSeconds }: WorkoutPlan, onlyStep?: number): WorkoutSegment[] {
  return steps.flatMap((step, stepIndex) => {
    if (onlyStep !== undefined && stepIndex !== onlyStep) return []
    const sets = setsOf(step)
    const rest = Math.max(0, step.restSeconds ?? restSeconds ?? 0)
    return Array.from({ length: sets }, (_, setIndex): WorkoutSegment[] => {
      const place = { stepIndex, setIndex }
      return [
        { kind: 'prep', ...place, duration: Math.max(0, step.prepSeconds ?? 0) },
        { kind: 'work', ...place, duration: workSeconds(step) },
        ...(rest > 0 && setIndex < sets - 1 ? [{ kind: 'rest' as const, ...place, duration: rest }] : []),
      ]
    }).flat()
  })
}

interface Passed {
  /** The index of the current segment. After the end it is equal to the number of segments. */
  at: number
  /** The seconds of this segment that have already passed. */
  offset: number
  /** The indexes of the steps in which a set was completed. */
  steps: number[]
}

/** Calculates the position `seconds` after the start of the segment `at`. */
export function passSegments(segments: readonly WorkoutSegment[], at: number, seconds: number): Passed {
  const steps: number[] = []
  let offset = seconds
  for (; at < segments.length; at++) {
    const { kind, stepIndex, duration } = segments[at]!
    if (duration > offset) break
    offset -= duration
    if (kind === 'work') steps.push(stepIndex)
  }
  return { at, offset, steps }
}

/** The number of the current repetition, starting at 1. */
export const repetitionAt = (step: WorkoutStep, remaining: number): number => {
  const target = targetReps(step)
  return Math.min(target, Math.max(1, target - Math.ceil(remaining / secondsPerRep(step)) + 1))
}

/** The large number on the screen and its target. */
export function figuresOf(
  step: WorkoutStep,
  segment: WorkoutSegment,
  remaining: number,
): { value: string; goal: string } {
  const isCounted = step.type === 'reps'
  if (isCounted && segment.kind !== 'rest') {
    const value = segment.kind === 'prep' ? 0 : repetitionAt(step, remaining)
    return { value: `${value}个`, goal: `/${targetReps(step)}个` }
  }
  if (segment.kind === 'prep') return { value: `${workSeconds(step)}″`, goal: `/${workSeconds(step)}″` }
  return { value: `${remaining}″`, goal: `/${segment.duration}″` }
}

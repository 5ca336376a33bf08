import type { GuidanceStep, MindfulnessExercise } from '../MindfulnessApi'

type Guided = Pick<MindfulnessExercise, 'steps' | 'durationScripts'>

/** The durations for which there is a script, in seconds, shortest first. */
export const presetsOf = ({ durationScripts = [] }: Guided): number[] =>
  durationScripts.map(({ minutes }) => minutes * 60).sort((a, b) => a - b)

export function longestLength(exercise: Guided): number {
  const scripted = presetsOf(exercise).at(-1)
  const spoken = (exercise.steps ?? []).reduce((sum, { duration }) => sum + duration, 0)
  return scripted ?? Math.max(60, Math.ceil(spoken / 60) * 60)
}

/** The nearest duration that the exercise has. If two are equally near, the shorter one. */
export function nearestLength(exercise: Guided, seconds: number): number {
  const capped = Math.min(seconds, longestLength(exercise))
  const presets = presetsOf(exercise)
  if (!presets.length) return Math.max(1, capped)
  const distance = (preset: number) => Math.abs(preset - capped)
  return presets.reduce((best, preset) => (distance(preset) < distance(best) ? preset : best))
}

export function stepsOf({ steps = [], durationScripts = [] }: Guided, length: number): GuidanceStep[] {
  const scripts = [...durationScripts].sort((a, b) => a.minutes - b.minutes)
  if (!scripts.length) return steps
  return (scripts.find(({ minutes }) => minutes * 60 >= length) ?? scripts.at(-1)!).steps
}

/** The index of the step that is due after `elapsed` seconds. The last step stays until the end. -1 without steps. */
export function stepAt(steps: readonly GuidanceStep[], elapsed: number): number {
  let until = 0
  const current = steps.findIndex(({ duration }) => (until += duration) > elapsed)
  return current < 0 ? steps.length - 1 : current
}

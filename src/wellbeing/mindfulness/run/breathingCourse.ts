import type { BreathingPattern, BreathingPhase } from '../MindfulnessApi'
import type { Course, RunState } from './PracticeRun'

export interface BreathingState extends RunState {
  phase: BreathingPhase
  phaseLeft: number
}

const PHASES: readonly BreathingPhase[] = ['inhale', 'holdIn', 'exhale', 'holdOut']
const DEFAULT_PATTERN: BreathingPattern = { inhale: 4, holdIn: 0, exhale: 6, holdOut: 0 }

/** A pattern whose phases all last zero seconds. */
const isEmpty = (pattern: BreathingPattern): boolean => !PHASES.some((phase) => pattern[phase] > 0)

export const patternOf = (given: BreathingPattern | undefined): BreathingPattern =>
  !given || isEmpty(given) ? DEFAULT_PATTERN : given

/** The phases that follow `phase`, without those of zero seconds. */
export function phasesAfter(pattern: BreathingPattern, phase: BreathingPhase): BreathingPhase[] {
  const at = PHASES.indexOf(phase) + 1
  return [...PHASES.slice(at), ...PHASES.slice(0, at)].filter((each) => pattern[each] > 0)
}

/**
 * Counts ticks instead of using the system clock. If the phone suspends the app in the background, the exercise
 * continues where it stopped, together with its voice.
 */
export function breathingCourse(pattern: BreathingPattern): Course<BreathingState> {
  const enter = (phase: BreathingPhase) => ({ phase, phaseLeft: pattern[phase] })
  const stay = (state: BreathingState) => state
  return {
    begin: (length) => ({
      length,
      remaining: length,
      practised: 0,
      isRunning: false,
      ...enter(phasesAfter(pattern, 'holdOut')[0]!),
    }),
    start: stay,
    settle: stay,
    tick: (state) => {
      const remaining = state.remaining - 1
      const next = { ...state, remaining, practised: state.practised + 1 }
      if (remaining <= 0) return next
      const phaseLeft = state.phaseLeft - 1
      return { ...next, ...(phaseLeft > 0 ? { phaseLeft } : enter(phasesAfter(pattern, state.phase)[0]!)) }
    },
  }
}

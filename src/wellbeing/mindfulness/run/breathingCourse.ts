import type { BreathingPattern, BreathingPhase } from '../MindfulnessApi'
import type { Course, RunState } from './PracticeRun'

export interface BreathingState extends RunState {
  phase: BreathingPhase
  phaseLeft: number
}

const PHASES: readonly BreathingPhase[] = ['inhale', 'holdIn', 'exhale', 'holdOut']
const DEFAULT_PATTERN: BreathingPattern = { inhale: 4, holdIn: 0, exhale: 6, holdOut: 0 }

/** No pattern to breathe by: nothing in it lasts. */
const isEmpty = (pattern: BreathingPattern): boolean => !PHASES.some((phase) => pattern[phase] > 0)

export const patternOf = (given: BreathingPattern | undefined): BreathingPattern =>
  !given || isEmpty(given) ? DEFAULT_PATTERN : given

/** The phases that last, round and round from the one after this. */
export function phasesAfter(pattern: BreathingPattern, phase: BreathingPhase): BreathingPhase[] {
  const at = PHASES.indexOf(phase) + 1
  return [...PHASES.slice(at), ...PHASES.slice(0, at)].filter((each) => pattern[each] > 0)
}

/** Counts seconds and not the clock: held back in the background, it goes on from where it was, with its voice. */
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

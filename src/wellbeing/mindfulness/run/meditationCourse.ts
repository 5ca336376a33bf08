/*
 * Measures a meditation in milliseconds and derives whole seconds from them. `settle` advances
 * elapsed and practised time together, while `seekTo` moves only the elapsed time, so skipped
 * parts don't count as practised.
 */
import type { Course, RunState } from './PracticeRun'

export interface MeditationState extends RunState {
  elapsedMs: number
  practisedMs: number
  /** When `elapsedMs` and `practisedMs` were last updated. */
  countedAt: number
}

const at = (state: MeditationState, elapsedMs: number): MeditationState => ({
  ...state,
  elapsedMs,
  remaining: Math.ceil(state.length - elapsedMs / 1000),
})

/** Uses the system clock, because timers are delayed while the page is in the background. */
function settle(state: MeditationState, now: number): MeditationState {
  const left = state.length * 1000 - state.elapsedMs
  // Limits the step at both ends: a clock that was set back adds 0, and a long sleep adds no more
  // than what is left.
  const passed = Math.min(left, Math.max(0, now - state.countedAt))
  const practisedMs = state.practisedMs + passed
  const practised = Math.floor(practisedMs / 1000)
  return { ...at(state, state.elapsedMs + passed), practisedMs, practised, countedAt: now }
}

export const meditationCourse: Course<MeditationState> = {
  begin: (length) => ({
    length,
    remaining: length,
    practised: 0,
    isRunning: false,
    elapsedMs: 0,
    practisedMs: 0,
    countedAt: 0,
  }),
  // Without the new `countedAt`, the first tick after a pause would count the pause too.
  start: (state, now) => ({ ...state, countedAt: now }),
  settle,
  tick: settle,
}

export const seekTo = (state: MeditationState, remaining: number): MeditationState =>
  at(state, (state.length - remaining) * 1000)

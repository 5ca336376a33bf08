import { getCurrentUserId } from '@/localdata/currentUser'
import type { FocusSession } from './recordFocusSession'

export const DEFAULT_FOCUS_SECONDS = 1500
const DEFAULT_REST_SECONDS = 300
export const POMODORO_FOCUS_SECONDS = 1500

export type CountdownMode = 'free' | 'pomodoro' | 'stopwatch'
export type CountdownPhase = 'idle' | 'running' | 'paused' | 'resting' | 'completed'

export interface CountdownState {
  /** True while the countdown is running, resting or paused. */
  active: boolean
  todoId: string | null
  todoTitle: string
  mode: CountdownMode
  phase: CountdownPhase
  totalSeconds: number
  /** The seconds left, or for a stopwatch the seconds counted so far. */
  remaining: number
  restSeconds: number
  /**
   * When the running countdown ends, in milliseconds since 1970; otherwise 0. After a restart, `remaining` is computed
   * from it.
   */
  targetEndTime: number
  /** When the running stopwatch started, in milliseconds since 1970; otherwise 0. */
  startedAt: number
  pomodoroIndex: number
  pomodoroCount: number
  /** The todo's own alarm settings. Null means that the user's general setting applies. */
  ringtoneId: string | null
  ringtoneEnabled: boolean | null
  vibrationEnabled: boolean | null
  pendingCompletion: { todoId: string; todoTitle: string; seconds: number; kind: 'completed' } | null
  /** The user who started the countdown: another user of this device must not get it. */
  userId: string | null
}

export interface CountdownSessionInput {
  todoId: string
  todoTitle: string
  pomodoroCount?: number | null
  pomodoroMode?: string | null
  focusMode?: string | null
  estimatedSeconds?: number | null
  ringtoneId?: string | null
  ringtoneEnabled?: boolean | null
  vibrationEnabled?: boolean | null
}

/** The fields of a todo from which its countdown is set up. */
export type TodoForFocus = Omit<CountdownSessionInput, 'todoId' | 'todoTitle'> & { id: string; title: string }

export type AlertSettings = Pick<CountdownState, 'ringtoneId' | 'ringtoneEnabled' | 'vibrationEnabled'>

export const INITIAL_COUNTDOWN: CountdownState = {
  active: false,
  todoId: null,
  todoTitle: '',
  mode: 'free',
  phase: 'idle',
  totalSeconds: DEFAULT_FOCUS_SECONDS,
  remaining: DEFAULT_FOCUS_SECONDS,
  restSeconds: DEFAULT_REST_SECONDS,
  targetEndTime: 0,
  startedAt: 0,
  pomodoroIndex: 1,
  pomodoroCount: 0,
  ringtoneId: null,
  ringtoneEnabled: null,
  vibrationEnabled: null,
  pendingCompletion: null,
  userId: null,
}

const MODES: Partial<Record<string, CountdownMode>> = { pomodoro: 'pomodoro', rest: 'pomodoro', stopwatch: 'stopwatch' }
/** Whether time passes: the countdown is running or resting. */
export const isCounting = ({ active, phase }: CountdownState): boolean => active && /running|resting/.test(phase)
export const wholeSeconds = (milliseconds: number): number => Math.max(0, Math.ceil(milliseconds / 1000))

/** The session to record if the countdown is stopped now; null if no second has passed. */
export function sessionSoFar(state: CountdownState): FocusSession | null {
  const { mode, phase, totalSeconds, restSeconds, remaining } = state
  const status = 'interrupted'
  const endedAt = new Date().toISOString()
  const session: FocusSession | null =
    mode === 'stopwatch'
      ? { status: 'completed', mode, plannedSeconds: remaining, actualSeconds: remaining, endedAt }
      : phase === 'resting'
        ? { status, mode: 'rest', plannedSeconds: restSeconds, actualSeconds: restSeconds - remaining, endedAt }
        : phase === 'running' || phase === 'paused'
          ? { status, mode, plannedSeconds: totalSeconds, actualSeconds: totalSeconds - remaining, endedAt }
          : null
  // A session of 0 seconds isn't recorded, because the history would show the planned length for it.
  return session && session.actualSeconds > 0 ? session : null
}

/** The session to record when the time is up. If the app was closed, `targetEndTime` may be hours ago. */
export function completedSession(state: CountdownState): FocusSession {
  const { mode, phase, totalSeconds, restSeconds, targetEndTime } = state
  const status = 'completed'
  const endedAt = new Date(targetEndTime).toISOString()
  return phase === 'resting'
    ? { status, mode: 'rest', plannedSeconds: restSeconds, actualSeconds: restSeconds, endedAt }
    : { status, mode, plannedSeconds: totalSeconds, actualSeconds: totalSeconds, endedAt }
}

/** Resets the countdown to its full length and keeps the todo. */
export const resetState = ({ mode, totalSeconds }: CountdownState): Partial<CountdownState> => ({
  phase: 'idle',
  active: false,
  targetEndTime: 0,
  ...(mode === 'stopwatch' ? { remaining: 0, startedAt: 0 } : { remaining: totalSeconds }),
})

/** The changes to the state when the time is up. After a pomodoro, its rest starts automatically. */
export function stateAfterEnd(state: CountdownState): Partial<CountdownState> {
  const { mode, phase, restSeconds, totalSeconds, todoId, todoTitle, pomodoroIndex } = state
  if (phase === 'resting') return resetState(state)
  if (mode === 'pomodoro')
    return {
      phase: 'resting',
      remaining: restSeconds,
      targetEndTime: Date.now() + restSeconds * 1000,
      pomodoroIndex: pomodoroIndex + 1,
    }
  return {
    phase: 'completed',
    active: false,
    remaining: 0,
    targetEndTime: 0,
    pendingCompletion: todoId ? { todoId, todoTitle, seconds: totalSeconds, kind: 'completed' } : null,
  }
}

/** A new countdown for a todo, not started yet. */
export function newCountdownFor(input: CountdownSessionInput): CountdownState {
  const mode = MODES[input.focusMode ?? input.pomodoroMode ?? ''] ?? 'free'
  const free = input.estimatedSeconds && input.estimatedSeconds > 0 ? input.estimatedSeconds : DEFAULT_FOCUS_SECONDS
  const length = { pomodoro: POMODORO_FOCUS_SECONDS, stopwatch: 0, free }[mode]
  return {
    ...INITIAL_COUNTDOWN,
    todoId: input.todoId,
    todoTitle: input.todoTitle,
    mode,
    totalSeconds: length,
    remaining: length,
    pomodoroCount: input.pomodoroCount ?? 0,
    ringtoneId: input.ringtoneId ?? null,
    ringtoneEnabled: input.ringtoneEnabled ?? null,
    vibrationEnabled: input.vibrationEnabled ?? null,
    userId: getCurrentUserId(),
  }
}

export function toCountdownSession(todo: TodoForFocus): CountdownSessionInput {
  const { id, title, pomodoroCount, pomodoroMode, focusMode, estimatedSeconds } = todo
  const { ringtoneId, ringtoneEnabled, vibrationEnabled } = todo
  const length = { pomodoroCount, pomodoroMode, focusMode, estimatedSeconds }
  return { todoId: id, todoTitle: title, ...length, ringtoneId, ringtoneEnabled, vibrationEnabled }
}

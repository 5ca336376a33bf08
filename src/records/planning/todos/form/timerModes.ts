import type { Todo } from '@/services/TodosApi'

export type TimerMode = 'stopwatch' | 'countdown' | 'pomodoro'

const isTimerMode = (value: unknown): value is TimerMode =>
  value === 'stopwatch' || value === 'countdown' || value === 'pomodoro'

/** Reads a timer mode that an earlier release may have stored under another name. */
export function normalizeTimerMode(value: unknown): TimerMode {
  if (value === 'rest') return 'pomodoro'
  return isTimerMode(value) ? value : 'countdown'
}

/** The timer mode of a todo. If `focusMode` is missing, the mode is derived from other fields. */
export function focusModeOf(todo: Pick<Todo, 'focusMode' | 'pomodoroMode' | 'estimatedSeconds'>): TimerMode {
  if (isTimerMode(todo.focusMode)) return todo.focusMode
  if (todo.pomodoroMode === 'pomodoro' || todo.pomodoroMode === 'rest') return 'pomodoro'
  return todo.estimatedSeconds && todo.estimatedSeconds > 0 ? 'countdown' : 'stopwatch'
}

import type { Todo } from '@/services/TodosApi'

export type TimerMode = 'stopwatch' | 'countdown' | 'pomodoro'

const isTimerMode = (value: unknown): value is TimerMode =>
  value === 'stopwatch' || value === 'countdown' || value === 'pomodoro'

/** Reads what earlier releases called their modes, too. */
export function normalizeTimerMode(value: unknown): TimerMode {
  if (value === 'rest') return 'pomodoro'
  return isTimerMode(value) ? value : 'countdown'
}

/** How the focus on a todo is timed, also where the todo does not say. */
export function focusModeOf(todo: Pick<Todo, 'focusMode' | 'pomodoroMode' | 'estimatedSeconds'>): TimerMode {
  if (isTimerMode(todo.focusMode)) return todo.focusMode
  if (todo.pomodoroMode === 'pomodoro' || todo.pomodoroMode === 'rest') return 'pomodoro'
  return todo.estimatedSeconds && todo.estimatedSeconds > 0 ? 'countdown' : 'stopwatch'
}

import { isInvalidNumber, readNumber } from '@/core/text/readNumber'
import type { Todo, TodoPatch } from '@/services/TodosApi'
import { focusModeOf, type TimerMode } from './timerModes'

/** What the form passes to `onSubmit`. A missing field means that the todo has no such value. */
export interface TodoFormValues {
  /** Empty for a todo without a goal. */
  goalId: string
  title: string
  estimatedSeconds?: number
  pomodoroMode?: 'pomodoro'
  focusMode: TimerMode
  pomodoroCount?: number
  pomodoroFocusMinutes?: number
  pomodoroBreakMinutes?: number
  time?: string
}

export type EstimateUnit = '分' | '秒'

/** The content of the form. Numbers are kept as typed, and corrected when the form is submitted. */
export interface TodoDraft {
  title: string
  goalId: string
  mode: TimerMode
  count: string
  focus: string
  rest: string
  estimate: string
  unit: EstimateUnit
  time: string | null
}

export const POMODORO_FIELDS = [
  { field: 'count', label: '番茄数', otherwise: 1, max: 20 },
  { field: 'focus', label: '专注(分)', otherwise: 25, max: 120 },
  { field: 'rest', label: '休息(分)', otherwise: 5, max: 60 },
] as const

export const newDraft = (given: Pick<TodoDraft, 'title' | 'goalId' | 'mode' | 'time'>): TodoDraft => ({
  count: '1',
  focus: '25',
  rest: '5',
  estimate: '',
  unit: '分',
  ...given,
})

/** Converts seconds to an estimate for the form: in minutes if they are whole, otherwise in seconds. */
export function readEstimate(seconds?: number | null): Pick<TodoDraft, 'estimate' | 'unit'> {
  if (!seconds || seconds <= 0) return { estimate: '', unit: '分' }
  return seconds % 60 ? { estimate: String(seconds), unit: '秒' } : { estimate: String(seconds / 60), unit: '分' }
}

export function estimateSeconds(estimate: string, unit: EstimateUnit): number | undefined {
  const value = readNumber(estimate)
  return value > 0 && Number.isFinite(value) ? Math.round(unit === '分' ? value * 60 : value) : undefined
}

/** Fills the form with a todo. Its time is left out, because the form doesn't change the time of an existing todo. */
export const draftOf = (todo: Todo): TodoDraft => ({
  title: todo.title,
  goalId: todo.goalId ?? '',
  mode: focusModeOf(todo),
  count: String(todo.pomodoroCount || 1),
  focus: String(todo.pomodoroFocusMinutes || 25),
  rest: String(todo.pomodoroBreakMinutes || 5),
  ...readEstimate(todo.estimatedSeconds),
  time: null,
})

/**
 * The timer fields belong together. If the user has edited one of them, the draft keeps all of them, because a mix with
 * another device's settings would make no sense.
 */
const TIMER: (keyof TodoDraft)[] = ['mode', 'count', 'focus', 'rest', 'estimate', 'unit']

/**
 * Updates a draft after its todo has changed from `before` to `now`. Fields that the user has edited stay as they are.
 */
export function updateDraftFromTodo(draft: TodoDraft, before: Todo, now: Todo): TodoDraft {
  const old = draftOf(before)
  const isTouched = (field: keyof TodoDraft) => draft[field] !== old[field]
  const fields = Object.keys(draft) as (keyof TodoDraft)[]
  const own = fields.filter((field) => (TIMER.includes(field) ? TIMER.some(isTouched) : isTouched(field)))
  return { ...draftOf(now), ...Object.fromEntries(own.map((field) => [field, draft[field]])) }
}

export function pomodoroNumbers(draft: TodoDraft) {
  const [count, focus, rest] = POMODORO_FIELDS.map(({ field, otherwise, max }) =>
    Math.min(max, Math.max(1, Math.round(readNumber(draft[field]) || otherwise))),
  ) as [number, number, number]
  return { count, focus, rest, minutes: count * (focus + rest) }
}

/** Whether a number is mistyped. If the form were submitted, the number would be treated as missing. */
export function hasMistypedNumber(draft: TodoDraft): boolean {
  if (draft.mode === 'countdown') return isInvalidNumber(draft.estimate)
  return draft.mode === 'pomodoro' && POMODORO_FIELDS.some(({ field }) => isInvalidNumber(draft[field]))
}

export function readDraft(draft: TodoDraft): TodoFormValues {
  const { goalId, mode, time } = draft
  const values = { goalId, title: draft.title.trim(), focusMode: mode, ...(time && { time }) }
  if (mode === 'stopwatch') return values
  if (mode === 'countdown') return { ...values, estimatedSeconds: estimateSeconds(draft.estimate, draft.unit) }
  const { count, focus, rest, minutes } = pomodoroNumbers(draft)
  return {
    ...values,
    estimatedSeconds: minutes * 60,
    pomodoroMode: 'pomodoro',
    pomodoroCount: count,
    pomodoroFocusMinutes: focus,
    pomodoroBreakMinutes: rest,
  }
}

/** The changes to an edited todo. Fields that are empty in the form are cleared. */
export const todoPatch = (values: TodoFormValues): TodoPatch => ({
  title: values.title,
  goalId: values.goalId || null,
  estimatedSeconds: values.estimatedSeconds ?? null,
  focusMode: values.focusMode,
  pomodoroMode: values.pomodoroMode ?? null,
  pomodoroCount: values.pomodoroCount ?? null,
  pomodoroFocusMinutes: values.pomodoroFocusMinutes ?? null,
  pomodoroBreakMinutes: values.pomodoroBreakMinutes ?? null,
})

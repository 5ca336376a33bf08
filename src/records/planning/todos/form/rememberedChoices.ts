import { keyValueStore } from '@/core/storage/keyValueStore'
import { normalizeTimerMode, type TimerMode } from './timerModes'

/** Storage keys of the choices with which the next new todo starts. */
const GOAL = 'todo-create-last-goal-id'
const MODE = 'todo-create-last-pomodoro-mode'
const CONTINUOUS = 'todo-create-continuous'

export const rememberGoal = (goalId: string) => keyValueStore.write(GOAL, goalId)
export const rememberTimerMode = (mode: TimerMode) => keyValueStore.write(MODE, mode)
export const rememberContinuous = (isOn: boolean) => keyValueStore.write(CONTINUOUS, isOn ? '1' : '0')

export const lastTimerMode = (): TimerMode => normalizeTimerMode(keyValueStore.read(MODE) ?? 'stopwatch')
/**
 * Whether the form stays open for the next todo. Off by default: the sheet would stay over the list, and the user
 * wouldn't see the new todo.
 */
export const isContinuous = (): boolean => keyValueStore.read(CONTINUOUS) === '1'

/** The goal used last if it still exists, otherwise the first one. Empty if the user last chose no goal, or has none. */
export function firstGoalChoice(goals: readonly { id: string }[]): string {
  const last = keyValueStore.read(GOAL)
  return last === '' || goals.some(({ id }) => id === last) ? last! : (goals[0]?.id ?? '')
}

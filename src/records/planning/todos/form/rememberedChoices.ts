import { keyValueStore } from '@/core/storage/keyValueStore'
import { normalizeTimerMode, type TimerMode } from './timerModes'

/** What the next new todo begins with. */
const GOAL = 'todo-create-last-goal-id'
const MODE = 'todo-create-last-pomodoro-mode'
const CONTINUOUS = 'todo-create-continuous'

export const rememberGoal = (goalId: string) => keyValueStore.write(GOAL, goalId)
export const rememberTimerMode = (mode: TimerMode) => keyValueStore.write(MODE, mode)
export const rememberContinuous = (isOn: boolean) => keyValueStore.write(CONTINUOUS, isOn ? '1' : '0')

export const lastTimerMode = (): TimerMode => normalizeTimerMode(keyValueStore.read(MODE) ?? 'stopwatch')
/** Off until it is chosen: the sheet would else stand over the list after the first todo, as if none had been made. */
export const isContinuous = (): boolean => keyValueStore.read(CONTINUOUS) === '1'

/** The goal used last if it still exists, else the first; empty for none. */
export function firstGoalChoice(goals: readonly { id: string }[]): string {
  const last = keyValueStore.read(GOAL)
  return last === '' || goals.some(({ id }) => id === last) ? last! : (goals[0]?.id ?? '')
}

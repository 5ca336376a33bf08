/*
 * Provides the mode switch and the function that changes the current mode's length. The store
 * holds the running countdown's mode and length, while the lengths chosen for the modes are kept
 * in component state and are lost when the page closes.
 */
import { useState, type ReactNode } from 'react'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { DEFAULT_FOCUS_SECONDS, POMODORO_FOCUS_SECONDS, type CountdownMode } from '../countdownRules'
import { CountdownStore, useCountdown } from '../CountdownStore'

const MODES = [
  { value: 'stopwatch', label: '正计时' },
  { value: 'free', label: '倒计时' },
  { value: 'pomodoro', label: '番茄钟' },
] as const

/**
 * The control that switches between stopwatch, countdown and pomodoro. While the page is open, each mode keeps the
 * length that the user has set for it.
 */
export function useFocusLengths(todo?: Todo) {
  const mode = useCountdown((state) => state.mode)
  const isIdle = useCountdown((state) => state.phase === 'idle')
  const [chosen, setChosen] = useState<Partial<Record<CountdownMode, number>>>({})

  // A missing, zero or negative estimate falls back to the default.
  const planned = todo?.estimatedSeconds && todo.estimatedSeconds > 0 ? todo.estimatedSeconds : DEFAULT_FOCUS_SECONDS
  // `chosen` comes last so that it wins. If the estimate is 1500 and the user sets the countdown
  // to 1800, switching to pomodoro and back gives 1800 again.
  const lengths = { stopwatch: 0, free: planned, pomodoro: POMODORO_FOCUS_SECONDS, ...chosen }
  const changeLength = (seconds: number) => {
    setChosen({ ...chosen, [mode]: seconds })
    CountdownStore.getState().updateTime(seconds)
  }
  // The switch is disabled in any phase but idle, so a session can't change its mode midway.
  const modes = (className: string): ReactNode => (
    <SegmentedControl
      ariaLabel="计时方式"
      options={MODES}
      value={mode}
      disabled={!isIdle}
      onChange={(next) => CountdownStore.getState().switchMode(next, lengths[next])}
      className={cn('shrink-0', className)}
    />
  )
  return { modes, changeLength }
}

import { useCountdown } from '../CountdownStore'
import { FocusCountdownRing } from '../ring/FocusCountdownRing'

const STOPWATCH_TURN = 3600

interface FocusFaceProps {
  pomodoroCount: number
  onTimeChange: (seconds: number) => void
  size?: string
}

/**
 * The countdown's ring. Only this part of the page subscribes to the seconds, so the rest doesn't render every second.
 */
export function FocusFace({ pomodoroCount, onTimeChange, size }: FocusFaceProps) {
  const timer = useCountdown((state) => state)
  const isStopwatch = timer.mode === 'stopwatch'
  return (
    <FocusCountdownRing
      remainingSeconds={timer.remaining}
      totalSeconds={isStopwatch ? STOPWATCH_TURN : timer.totalSeconds}
      status={timer.phase}
      isRestMode={timer.phase === 'resting'}
      isStopwatch={isStopwatch}
      restSeconds={timer.restSeconds}
      editable={!isStopwatch}
      onTimeChange={onTimeChange}
      onRestTimeChange={timer.updateRestTime}
      showPomodoroInfo={timer.mode === 'pomodoro'}
      pomodoroCount={pomodoroCount}
      pomodoroIndex={timer.pomodoroIndex}
      size={size}
    />
  )
}

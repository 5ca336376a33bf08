import { Calendar, Cherry, Clock, Dumbbell, Hourglass, Timer } from 'lucide-react'
import { useCountdown } from '@/records/planning/focus/CountdownStore'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { timeTextOf } from '../data/timeText'
import { focusModeOf } from '../form/timerModes'

const MODES = {
  stopwatch: { Icon: Hourglass, label: '正计时' },
  countdown: { Icon: Timer, label: '倒计时' },
  pomodoro: { Icon: Cherry, label: '番茄钟' },
}

interface TodoMetaProps {
  todo: Todo
  /** The time to show. The default is the todo's own time; null shows none. */
  timeText?: string | null
  className?: string
}

/** A todo's details in one small line: timer mode, time and estimate. */
export function TodoMeta({ todo, timeText = timeTextOf(todo), className }: TodoMetaProps) {
  const isCounting = useCountdown(({ active, phase, todoId }) => active && phase !== 'completed' && todoId === todo.id)
  const mode = focusModeOf(todo)
  const { Icon, label } = MODES[mode]
  const isPomodoro = mode === 'pomodoro'
  return (
    <span
      className={cn(
        'flex flex-wrap items-center gap-x-2 text-xs text-muted-foreground tabular-nums [&_svg]:size-3.5',
        className,
      )}
    >
      {isCounting && (
        <span className="inline-flex items-center gap-1 text-primary">
          <Timer aria-hidden />
          计时中
        </span>
      )}
      {todo.type === 'workout' && (
        <span className="inline-flex items-center gap-1">
          <Dumbbell aria-hidden />
          训练
        </span>
      )}
      <span className={cn('inline-flex items-center gap-0.5', isPomodoro && 'text-destructive')}>
        <Icon role="img" aria-label={label} />
        {isPomodoro && !!todo.pomodoroCount && `×${todo.pomodoroCount}`}
      </span>
      {timeText && (
        <span className="inline-flex items-center gap-1 whitespace-nowrap">
          <Calendar aria-hidden />
          {timeText}
        </span>
      )}
      {!!todo.estimatedSeconds && todo.estimatedSeconds > 0 && (
        <span className="inline-flex items-center gap-1 whitespace-nowrap">
          <Clock aria-hidden />
          {formatEstimatedDuration(todo.estimatedSeconds)}
        </span>
      )}
    </span>
  )
}

function formatEstimatedDuration(seconds: number): string {
  const minutes = Math.floor(seconds / 60)
  if (minutes < 60) return `${minutes}分钟`
  const rest = minutes % 60
  return `${Math.floor(minutes / 60)}小时${rest ? `${rest}分钟` : ''}`
}

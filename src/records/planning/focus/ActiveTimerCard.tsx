import { ChevronRight, CircleCheck, Coffee, Hourglass, Timer, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import type { CountdownState } from './countdownRules'
import { CountdownStore, useCountdown } from './CountdownStore'
import { formatCountdownClock } from './formatCountdownClock'
import { openFocusForTodo } from './openFocusForTodo'

/**
 * A one-line card on the home page with the running countdown, or with the one that has just ended. Renders nothing if
 * there is no such countdown.
 */
export function ActiveTimerCard() {
  const isUnderWay = useCountdown(({ active, phase }) => active && /running|paused|resting/.test(phase))
  const completion = useCountdown((state) => state.pendingCompletion)
  if (isUnderWay) return <RunningCard />
  return completion && <CompletionCard completion={completion} />
}

const STATES: Partial<Record<string, string>> = { resting: '休息中', paused: '已暂停', running: '计时中' }

function RunningCard() {
  const { phase, mode, remaining, todoId, todoTitle, pause, start, stop } = useCountdown((state) => state)
  const Icon = phase === 'resting' ? Coffee : mode === 'stopwatch' ? Hourglass : Timer
  return (
    <TimerCard
      icon={<Icon size={18} aria-hidden className={cn(phase === 'running' && 'animate-breathe')} />}
      isLit={phase === 'running'}
      title={
        <>
          <b className="text-base font-semibold tabular-nums">{formatCountdownClock(remaining)}</b>
          <span className="ml-2 text-xs text-muted-foreground">{STATES[phase]}</span>
        </>
      }
      text={`${todoTitle || (todoId ? '当前待办' : '专注')} · 点击返回`}
      onOpen={() => (todoId ? openFocusForTodo(todoId, appRouter) : appRouter.push('/focus'))}
    >
      {/* A rest can't be paused. */}
      {phase !== 'resting' && (
        <Button variant="outline" size="sm" onClick={phase === 'running' ? pause : start}>
          {phase === 'running' ? '暂停' : '继续'}
        </Button>
      )}
      <Button size="sm" onClick={stop}>
        结束
      </Button>
    </TimerCard>
  )
}

function CompletionCard({ completion }: { completion: NonNullable<CountdownState['pendingCompletion']> }) {
  const { todoId, todoTitle, seconds } = completion
  return (
    <TimerCard
      icon={<CircleCheck size={18} aria-hidden />}
      isLit
      title={`计时已结束 · 已记录 ${formatRecordedDuration(seconds)}`}
      text={
        <>
          {todoTitle || '当前待办'} · 点击查看
          <ChevronRight size={14} aria-hidden className="inline align-[-.15em]" />
        </>
      }
      onOpen={() => openFocusForTodo(todoId, appRouter)}
    >
      <HeaderIconButton ariaLabel="知道了" onClick={CountdownStore.getState().dismissCompletion}>
        <X />
      </HeaderIconButton>
    </TimerCard>
  )
}

interface TimerCardProps {
  icon: ReactNode
  isLit: boolean
  title: ReactNode
  text: ReactNode
  onOpen: () => void
  children: ReactNode
}

const TimerCard = ({ icon, isLit, title, text, onOpen, children }: TimerCardProps) => (
  <Surface className="flex items-center gap-2 rounded-card p-3">
    <button type="button" onClick={onOpen} className="flex min-w-0 grow items-center gap-3 text-left text-sm">
      <span
        className={cn(
          'grid size-9 shrink-0 place-items-center rounded-full',
          isLit ? 'bg-primary-soft text-primary' : 'bg-fill text-muted-foreground',
        )}
      >
        {icon}
      </span>
      <span className="min-w-0">
        <span className="block truncate">{title}</span>
        <span className="block truncate text-xs text-muted-foreground">{text}</span>
      </span>
    </button>
    {children}
  </Surface>
)

function formatRecordedDuration(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  if (whole < 60) return `${whole} 秒`
  const minutes = Math.floor(whole / 60)
  if (minutes < 60) return `${minutes} 分钟`
  const hours = `${Math.floor(minutes / 60)} 小时`
  return minutes % 60 ? `${hours} ${minutes % 60} 分钟` : hours
}

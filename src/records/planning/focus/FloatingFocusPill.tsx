import { Cherry, Coffee, Hourglass, Minus, Plus, Timer } from 'lucide-react'
import { useState } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { FloatingPill } from '@/ui/overlays/FloatingPill'
import { useCountdown } from './CountdownStore'
import { formatCountdownClock } from './formatCountdownClock'
import { openFocusForTodo } from './openFocusForTodo'

/**
 * Needs an entry for each countdown mode: `Icon` is looked up here by `mode`, and React throws
 * when a component is undefined.
 */
const MODE_ICONS = { pomodoro: Cherry, stopwatch: Hourglass, free: Timer }

/**
 * A floating button with the running countdown. It is hidden on the home page and the focus page, which show the
 * countdown themselves.
 */
export function FloatingFocusPill() {
  const path = usePathname()
  const { active, phase, remaining, todoId, todoTitle, mode } = useCountdown((state) => state)
  const [isCollapsed, setIsCollapsed] = useState(false)
  const [lastTodoId, setLastTodoId] = useState(todoId)
  // The pill expands again when the countdown gets another todo.
  if (lastTodoId !== todoId) {
    setLastTodoId(todoId)
    setIsCollapsed(false)
  }

  // The home page is compared exactly, since other paths start with `/` too. The focus page is
  // matched by prefix, so `/focus/abc` also hides the pill.
  const isShown = active && /running|paused|resting/.test(phase) && path !== '/' && !path.startsWith('/focus')
  // A rest shows the cup whatever the mode is. A pause keeps the mode's icon and dims it.
  const Icon = phase === 'resting' ? Coffee : MODE_ICONS[mode]
  const Fold = isCollapsed ? Plus : Minus
  return (
    <FloatingPill
      isVisible={isShown}
      measureKey={isCollapsed}
      label="打开专注"
      onOpen={() => (todoId ? openFocusForTodo(todoId, appRouter) : appRouter.push('/focus'))}
      className={isCollapsed ? 'p-1.5' : 'max-w-64 p-2'}
    >
      <span
        className={cn(
          'flex shrink-0 items-center justify-center rounded-full',
          isCollapsed ? 'size-6' : 'size-8',
          phase === 'running' ? 'bg-primary text-primary-foreground' : 'bg-fill text-muted-foreground',
          phase === 'paused' && 'opacity-70',
        )}
      >
        <Icon size={isCollapsed ? 14 : 18} aria-hidden className={cn(phase === 'running' && 'animate-pulse')} />
      </span>
      <span className="min-w-0">
        <span className={cn('block leading-tight font-semibold tabular-nums', isCollapsed ? 'text-xs' : 'text-base')}>
          {formatCountdownClock(remaining)}
        </span>
        {!isCollapsed && todoTitle && <span className="block truncate text-xs text-muted-foreground">{todoTitle}</span>}
        {!isCollapsed && phase === 'paused' && <span className="block text-xs text-muted-foreground">已暂停</span>}
      </span>
      <button
        type="button"
        aria-label={isCollapsed ? '展开' : '收起'}
        onClick={() => setIsCollapsed(!isCollapsed)}
        className={cn(
          TOUCH_AREA,
          'flex size-6 shrink-0 items-center justify-center rounded-full bg-fill text-muted-foreground',
        )}
      >
        <Fold size={14} aria-hidden />
      </button>
    </FloatingPill>
  )
}

import { useRef } from 'react'
import { cn } from '@/ui/cn'
import { CompanionFigure } from './CompanionFigure'
import { useGreeting } from './useGreeting'

interface LanxiGreetingProps {
  autoPlay?: boolean
  active?: boolean
  className?: string
}

/** The default companion lifts a hand. It waves when it is tapped, and once by itself unless `autoPlay` is false. */
export function LanxiGreeting({ autoPlay, active, className }: LanxiGreetingProps) {
  const view = useRef<HTMLButtonElement>(null)
  const { isAllowed, turn, start, stop } = useGreeting({ view, autoPlay, active })
  return (
    <button
      ref={view}
      type="button"
      disabled={!isAllowed}
      aria-label={turn ? '停止岚汐招手' : '让岚汐打个招呼'}
      onClick={turn ? stop : start}
      className={cn('block rounded-full', className)}
    >
      <CompanionFigure key={turn} id="lanxi" pose="welcome" isMoving={turn > 0} className="size-full" />
    </button>
  )
}

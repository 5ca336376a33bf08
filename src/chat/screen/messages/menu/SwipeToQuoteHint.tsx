import { Quote } from 'lucide-react'
import { SWIPE_QUOTE_PX } from './MessageTouch'

interface SwipeToQuoteHintProps {
  canSwipe: boolean
  /** How far the row has moved: 0 or less. */
  swipeX: number
}

/**
 * A hint beside a message that is swiped aside. If the user releases the message far enough from its place, it will be
 * quoted.
 */
export function SwipeToQuoteHint({ canSwipe, swipeX }: SwipeToQuoteHintProps) {
  if (!canSwipe || swipeX === 0) return null
  const progress = Math.min(1, Math.abs(swipeX) / SWIPE_QUOTE_PX)
  return (
    <div
      aria-hidden
      className="pointer-events-none absolute inset-y-0 left-full flex w-16 flex-col items-center justify-center text-2xs text-muted-foreground"
      style={{ opacity: progress, transform: `scale(${0.75 + 0.25 * progress})` }}
    >
      <span className="grid size-8 place-items-center rounded-full bg-fill">
        <Quote size={16} />
      </span>
      引用
    </div>
  )
}

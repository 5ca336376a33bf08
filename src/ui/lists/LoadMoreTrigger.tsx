import { LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Button } from '../form/Button'
import { nearestScroller, watchNearness } from '../layout/nearScroller'

interface LoadMoreTriggerProps {
  hasMore: boolean
  isLoading: boolean
  onReached: () => void
  /** How far before the end of the list the next page is requested. */
  margin?: string
  /** Shown while there are more rows and none are being loaded. */
  moreText?: string
  loadingText?: string
  /** Shown once all rows are loaded. Leave it out for a short list. */
  endText?: string
}

const MAX_TRIES = 2

/** Placed after the last row, it requests the next page when it comes near the viewport. */
export function LoadMoreTrigger(props: LoadMoreTriggerProps) {
  const { hasMore, isLoading, onReached, margin = '400px', moreText, loadingText = '加载中...', endText } = props
  const marker = useRef<HTMLDivElement>(null)
  const asked = useRef({ depth: NaN, times: 0 })
  const [isStuck, setIsStuck] = useState(false)
  const see = useEffectEvent((isNear: boolean) => {
    const depth = isNear ? depthOf(marker.current!) : NaN
    const times = depth === asked.current.depth ? asked.current.times : 0
    // If the list hasn't become longer, the last request has failed or brought no rows. It is repeated once.
    // After that the user has to press a button, or the requests might never end.
    const hasStopped = times >= MAX_TRIES
    setIsStuck(hasStopped)
    asked.current = { depth, times: times + 1 }
    if (isNear && !hasStopped) onReached()
  })
  // In a tall window, the marker may still be visible after a page was added. Observers report only changes, so the
  // marker is observed anew after each page.
  useEffect(() => {
    if (!hasMore || isLoading) return undefined
    return watchNearness(marker.current!, margin, see)
  }, [hasMore, isLoading, margin])
  return (
    <div ref={marker} className="grid min-h-px place-items-center text-center text-xs text-muted-foreground">
      {isLoading ? (
        <p role="status" className="my-4 flex min-h-5 items-center gap-2">
          <LoaderCircle aria-hidden className="size-5 animate-spin" />
          {loadingText}
        </p>
      ) : hasMore && isStuck ? (
        <Button variant="secondary" size="sm" className="my-4" onClick={onReached}>
          加载更多
        </Button>
      ) : hasMore ? (
        moreText && <p className="my-4 min-h-5">{moreText}</p>
      ) : (
        endText && <p className="py-6">{endText}</p>
      )}
    </div>
  )
}

/** The height of the list above the marker, independent of the scroll position. */
function depthOf(marker: HTMLElement): number {
  const scrolled = nearestScroller(marker)?.scrollTop ?? window.scrollY
  return Math.round(marker.getBoundingClientRect().top + scrolled)
}

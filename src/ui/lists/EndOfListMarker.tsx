import { LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Button } from '../form/Button'
import { nearestScroller, watchNearness } from '../layout/nearScroller'

interface EndOfListMarkerProps {
  hasMore: boolean
  isLoading: boolean
  onReached: () => void
  /** How far before the end the next page is asked for. */
  margin?: string
  /** Said while there is more and none of it is on its way. */
  moreText?: string
  loadingText?: string
  /** Said once all is there; nothing for short lists. */
  endText?: string
}

const MOST_TRIES = 2

/** Stands after the last row and asks for the next page when it comes near. */
export function EndOfListMarker(props: EndOfListMarkerProps) {
  const { hasMore, isLoading, onReached, margin = '400px', moreText, loadingText = '加载中...', endText } = props
  const marker = useRef<HTMLDivElement>(null)
  const asked = useRef({ depth: NaN, times: 0 })
  const [isStuck, setIsStuck] = useState(false)
  const see = useEffectEvent((isNear: boolean) => {
    const depth = isNear ? depthOf(marker.current!) : NaN
    const times = depth === asked.current.depth ? asked.current.times : 0
    // The last answers brought no row, or failed. One may have gone with a list that began anew; asking on by itself
    // would never end.
    const hasStopped = times >= MOST_TRIES
    setIsStuck(hasStopped)
    asked.current = { depth, times: times + 1 }
    if (isNear && !hasStopped) onReached()
  })
  // Watched anew after each page: in a tall window the marker may never have left the view.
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

/** How much list lies above the marker, however far it is scrolled. */
function depthOf(marker: HTMLElement): number {
  const scrolled = nearestScroller(marker)?.scrollTop ?? window.scrollY
  return Math.round(marker.getBoundingClientRect().top + scrolled)
}

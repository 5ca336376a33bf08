import { useEffect, useEffectEvent, useRef } from 'react'
import { watchNearness } from '../layout/nearScroller'
import { Spinner } from '../page/Spinner'

interface EndOfListMarkerProps {
  hasMore: boolean
  isLoading: boolean
  onReached: () => void
  /** How far before the end the next page is asked for. */
  margin?: string
  /** Said once all is there; nothing for short lists. */
  endText?: string
}

/** Stands after the last row and asks for the next page when it comes near. */
export function EndOfListMarker({ hasMore, isLoading, onReached, margin = '400px', endText }: EndOfListMarkerProps) {
  const marker = useRef<HTMLDivElement>(null)
  const reach = useEffectEvent(onReached)
  // Watched anew after each page: in a tall window the marker may never have left the view.
  useEffect(() => {
    if (!hasMore || isLoading) return undefined
    return watchNearness(marker.current!, margin, (isNear) => isNear && reach())
  }, [hasMore, isLoading, margin])
  return (
    <div ref={marker} className="grid min-h-px place-items-center">
      {isLoading && <Spinner className="my-4" />}
      {!hasMore && endText && <p className="py-6 text-center text-xs text-muted-foreground">{endText}</p>}
    </div>
  )
}

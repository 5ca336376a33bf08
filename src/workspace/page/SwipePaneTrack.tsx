import { useEffect, useState, type ReactNode } from 'react'
import { SegmentPane } from '@/shell/navigation/SegmentPane'
import { useSlidingPanes } from '@/shell/navigation/useSlidingPanes'
import { cn } from '@/ui/cn'

interface SwipePaneTrackProps {
  index: number
  count: number
  onIndexChange: (index: number) => void
  /** If a new function is passed, all panes render again. */
  renderPane: (index: number) => ReactNode
  /** The element that receives the swipe gestures. By default the track itself. */
  gestureHost?: HTMLElement | null
  ariaLabel: string
  testId?: string
}

/** Duration of the animation that moves a neighbour pane back out after an abandoned swipe. */
const SETTLE_MS = 340

/** Shows one of several pages, with swipe gestures. Renders only the current page, and its neighbour during a swipe. */
export function SwipePaneTrack(props: SwipePaneTrackProps) {
  const { index, count, renderPane, gestureHost, ariaLabel, testId = 'swipe-pane-track' } = props
  const [track, setTrack] = useState<HTMLElement | null>(null)
  const { isTouch, isDragging, switching, registerNode, pulledIn, placePane } = useSlidingPanes(
    gestureHost ?? track,
    props,
  )
  const [leaving, setLeaving] = useState<number>()
  if (pulledIn !== undefined && pulledIn !== leaving) setLeaving(pulledIn)
  useEffect(() => {
    if (isDragging || leaving === undefined) return
    const timer = setTimeout(() => setLeaving(undefined), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [isDragging, leaving])

  const wanted = [index, switching?.from, switching?.to, isTouch ? leaving : undefined]
  const panes = [...new Set(wanted)].filter((pane): pane is number => pane !== undefined && pane >= 0 && pane < count)
  const styleOf = (pane: number) => {
    const place = placePane(pane)
    // A pane at rest has no transform. Otherwise its `position: fixed` elements would scroll with the page.
    const isAtRest = pane === index && !isDragging
    return { ...place, ...(isAtRest && { transform: undefined }), ...(switching?.animated && { transition: 'none' }) }
  }
  return (
    <div
      ref={setTrack}
      data-testid={testId}
      data-dragging={isDragging}
      className={cn('relative -mx-gutter', panes.length > 1 && 'overflow-hidden')}
    >
      {panes
        .sort((a, b) => a - b)
        .map((pane) => {
          const isCurrent = pane === index
          return (
            <SegmentPane
              key={pane}
              ref={(node) => registerNode(pane, node)}
              index={pane}
              isCurrent={isCurrent}
              render={renderPane}
              role={isCurrent ? 'tabpanel' : undefined}
              aria-label={isCurrent ? ariaLabel : undefined}
              className={cn('px-gutter', isCurrent ? 'relative z-[1]' : 'pointer-events-none absolute inset-x-0 top-0')}
              style={isTouch ? styleOf(pane) : undefined}
            />
          )
        })}
    </div>
  )
}

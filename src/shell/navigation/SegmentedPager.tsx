import { useState, type CSSProperties, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { SegmentPane } from './SegmentPane'
import type { SegmentSwitch } from './useSegmentSwitchAnimation'
import { useSlidingPanes, type SlidingPanesOptions } from './useSlidingPanes'

interface SegmentedPagerProps extends SlidingPanesOptions {
  /**
   * The ids of the panes, in their order. The order may change after the first render, when the user's own order has
   * been loaded.
   */
  ids?: readonly string[]
  /** Must be the same function in every render. A new function would render all panes again. */
  renderPane: (index: number) => ReactNode
  className?: string
  testId?: string
}

/**
 * The segments of a page, side by side. Panes that have been shown stay mounted, but only the current one is active.
 */
export function SegmentedPager(props: SegmentedPagerProps) {
  const { index, count, ids, renderPane, className, testId = 'segmented-pager' } = props
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const { isTouch, isDragging, switching, cancelAnimatedSwitch, pulledIn, placePane } = useSlidingPanes(
    container,
    props,
  )
  const [seen, setSeen] = useState<readonly number[]>([index])
  const mounted = [...new Set([...seen, index, pulledIn ?? index])]
  if (mounted.length > seen.length) setSeen(mounted.sort((a, b) => a - b))
  const order = ids?.join()
  const [shownOrder, setShownOrder] = useState(order)
  if (order !== shownOrder) {
    // The order of the panes has changed, so the positions in `seen` are wrong. Only the current pane stays mounted,
    // because the user may be typing in it.
    setShownOrder(order)
    setSeen([index])
    cancelAnimatedSwitch()
  }
  return (
    <div
      ref={setContainer}
      data-testid={testId}
      data-dragging={isDragging}
      className={cn('relative overflow-hidden', className)}
    >
      {seen
        // The user may have hidden segments in the settings while this page was not shown. Their panes are left out.
        .filter((pane) => pane >= 0 && pane < count)
        .map((pane) => {
          const isCurrent = pane === index
          return (
            <SegmentPane
              key={ids?.[pane] ?? pane}
              index={pane}
              isCurrent={isCurrent}
              render={renderPane}
              onAnimationEnd={(event) => event.target === event.currentTarget && cancelAnimatedSwitch()}
              className={cn(
                'absolute inset-0 overflow-auto',
                isCurrent ? 'z-[1]' : 'pointer-events-none',
                !isTouch && !isCurrent && 'invisible',
                slideClass(switching, pane),
              )}
              // Fixed elements usually leave room for the sidebar and the detail pane. In a pane with a transform,
              // their position is relative to the pane, so they need no such room.
              style={
                isTouch ? ({ '--sidebar-w': '0px', '--pane-w': '0px', ...placePane(pane) } as CSSProperties) : undefined
              }
            />
          )
        })}
    </div>
  )
}

function slideClass(switching: SegmentSwitch | null, pane: number): string | undefined {
  // After a swipe the panes are already in place, so they aren't animated.
  if (!switching?.animated) return undefined
  const isForward = switching.direction > 0
  if (pane === switching.from) return isForward ? 'seg-slide-out-left' : 'seg-slide-out-right'
  if (pane === switching.to) return isForward ? 'seg-slide-in-right' : 'seg-slide-in-left'
  return undefined
}

import { useState, type CSSProperties, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { SegmentPane } from './SegmentPane'
import type { SegmentSwitch } from './useSegmentSwitchAnimation'
import { useSlidingPanes, type SlidingPanesOptions } from './useSlidingPanes'

interface SegmentedPagerProps extends SlidingPanesOptions {
  /** What each pane is: the user's own order of them may come late. */
  ids?: readonly string[]
  /** Keep it the same between renders: each pane is produced once for each function. */
  renderPane: (index: number) => ReactNode
  className?: string
  testId?: string
}

/** The segments of a page side by side. Those that were seen stay as they are; only the current one works. */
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
    // Panes belong to places: in another order all begin anew but the one on view, with what is being written in it.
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
        // The user may hide segments in the settings while this page rests.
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
              // What a moved pane has fixed lies in the pane, which begins beside the sidebar already.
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
  // A swipe has moved the panes there already.
  if (!switching?.animated) return undefined
  const isForward = switching.direction > 0
  if (pane === switching.from) return isForward ? 'seg-slide-out-left' : 'seg-slide-out-right'
  if (pane === switching.to) return isForward ? 'seg-slide-in-right' : 'seg-slide-in-left'
  return undefined
}

import { memo, useEffect, useState, type ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { useSegmentArrowKeys } from '@/shell/navigation/useSegmentArrowKeys'
import { useSegmentSwitchAnimation } from '@/shell/navigation/useSegmentSwitchAnimation'
import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useSwipePanels } from '@/ui/page/useSwipePanels'

interface SwipePaneTrackProps {
  index: number
  count: number
  onIndexChange: (index: number) => void
  /** Keep it the same between renders: each pane is drawn once for each function. */
  renderPane: (index: number) => ReactNode
  /** Where swipes are felt; else on the track. */
  gestureHost?: HTMLElement | null
  ariaLabel: string
  testId?: string
}

/** How long a pane that was pulled in and let go needs to leave. */
const SETTLE_MS = 340

/** Shows one of several pages. Unlike a pager it builds only that one, and its neighbour while they change places. */
export function SwipePaneTrack(props: SwipePaneTrackProps) {
  const { index, count, onIndexChange, renderPane, gestureHost, ariaLabel, testId = 'swipe-pane-track' } = props
  const { mode, hasFinePointer } = useLayoutMode()
  const isPc = isPcLayoutMode(mode)
  const isTouch = !isPc && !hasFinePointer
  const [track, setTrack] = useState<HTMLElement | null>(null)
  const [swipedTo, setSwipedTo] = useState<number>()
  const { offset, isDragging } = useSwipePanels({
    container: gestureHost ?? track,
    panel: index,
    panelCount: count,
    enabled: isTouch,
    onChange: (next) => {
      setSwipedTo(next)
      onIndexChange(next)
    },
  })
  useSegmentArrowKeys({ index, count, onIndexChange, enabled: isPc })
  const { switching, registerNode } = useSegmentSwitchAnimation({
    index,
    enabled: isTouch && !isDragging,
    swiped: swipedTo === index,
  })

  const [pulled, setPulled] = useState<number>()
  const neighbour = isDragging && offset ? index - Math.sign(offset) : undefined
  if (neighbour !== undefined && neighbour !== pulled) setPulled(neighbour)
  useEffect(() => {
    if (isDragging || pulled === undefined) return
    const timer = setTimeout(() => setPulled(undefined), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [isDragging, pulled])

  const wanted = [index, switching?.from, switching?.to, isTouch ? pulled : undefined]
  const panes = [...new Set(wanted)].filter((pane): pane is number => pane !== undefined && pane >= 0 && pane < count)
  const shift = Math.round(offset)
  return (
    <div
      ref={setTrack}
      data-testid={testId}
      data-dragging={isTouch && isDragging}
      className={cn('relative -mx-gutter', panes.length > 1 && 'overflow-hidden')}
    >
      {panes
        .sort((a, b) => a - b)
        .map((pane) => {
          const isCurrent = pane === index
          return (
            <div
              key={pane}
              ref={(node) => registerNode(pane, node)}
              data-pane={pane}
              data-active={isCurrent}
              role={isCurrent ? 'tabpanel' : undefined}
              aria-label={isCurrent ? ariaLabel : undefined}
              aria-hidden={!isCurrent}
              inert={!isCurrent}
              className={cn('px-gutter', isCurrent ? 'relative z-[1]' : 'pointer-events-none absolute inset-x-0 top-0')}
              style={
                isTouch
                  ? {
                      transform:
                        isCurrent && !shift ? undefined : `translateX(calc(${(pane - index) * 100}% + ${shift}px))`,
                      transition:
                        isDragging || switching?.animated ? 'none' : 'transform var(--duration-slide) var(--ease-out)',
                    }
                  : undefined
              }
            >
              <PageActivityProvider active={isCurrent} kind="segment">
                <Pane index={pane} render={renderPane} />
              </PageActivityProvider>
            </div>
          )
        })}
    </div>
  )
}

const Pane = memo(({ index, render }: { index: number; render: (index: number) => ReactNode }) => render(index))

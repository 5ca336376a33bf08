import { useState, type CSSProperties } from 'react'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useSwipePanels } from '@/ui/page/useSwipePanels'
import { useSegmentArrowKeys } from './useSegmentArrowKeys'
import { useSegmentSwitchAnimation } from './useSegmentSwitchAnimation'

export interface SlidingPanesOptions {
  index: number
  count: number
  onIndexChange: (index: number) => void
  gestureEnabled?: boolean
  /** Default: the arrow keys only work in the desktop layout. */
  keyboardEnabled?: boolean
}

/** Moves panes that are side by side: by a swipe on the container, by the arrow keys, or after a tap on another tab. */
export function useSlidingPanes(container: HTMLElement | null, options: SlidingPanesOptions) {
  const { index, count, onIndexChange, gestureEnabled = true } = options
  const { mode, hasFinePointer } = useLayoutMode()
  const isPc = isPcLayoutMode(mode)
  const isTouch = !isPc && !hasFinePointer
  const [swipedTo, setSwipedTo] = useState<number>()
  const { offset, isDragging } = useSwipePanels({
    container,
    panel: index,
    panelCount: count,
    enabled: gestureEnabled && isTouch,
    onChange: (next) => {
      setSwipedTo(next)
      onIndexChange(next)
    },
  })
  useSegmentArrowKeys({ index, count, onIndexChange, enabled: options.keyboardEnabled ?? isPc })
  const hasSwiped = swipedTo === index
  const { switching, registerNode, cancelAnimatedSwitch } = useSegmentSwitchAnimation({
    index,
    enabled: isTouch && !isDragging,
    swiped: hasSwiped,
  })
  // Forget the swipe. Otherwise a later tap on the tab of the same pane would be taken for a swipe, and wouldn't be
  // animated.
  if (hasSwiped) setSwipedTo(undefined)

  const shift = Math.round(offset)
  const placeOf = (pane: number) => `${(pane - index) * 100}%`
  return {
    isTouch,
    isDragging: isTouch && isDragging,
    switching,
    registerNode,
    cancelAnimatedSwitch,
    /** The pane beside the current one that a swipe is moving into view. */
    pulledIn: isDragging && offset ? index - Math.sign(offset) : undefined,
    /** The position of a pane, at rest or during a swipe. */
    placePane: (pane: number): CSSProperties => ({
      transform: `translateX(${shift ? `calc(${placeOf(pane)} + ${shift}px)` : placeOf(pane)})`,
      transition: isDragging ? 'none' : 'transform var(--duration-slide) var(--ease-out)',
    }),
  }
}

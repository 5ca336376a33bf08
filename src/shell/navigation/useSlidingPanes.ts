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
  /** Otherwise the arrow keys count in the desktop's layout. */
  keyboardEnabled?: boolean
}

/** What moves panes that lie side by side: a finger on the container, the arrow keys, a tap on another tab. */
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
  // It speaks of one change only: a tap that leads here again slides.
  if (hasSwiped) setSwipedTo(undefined)

  const shift = Math.round(offset)
  const placeOf = (pane: number) => `${(pane - index) * 100}%`
  return {
    isTouch,
    isDragging: isTouch && isDragging,
    switching,
    registerNode,
    cancelAnimatedSwitch,
    /** The pane beside the current one that a finger pulls into view. */
    pulledIn: isDragging && offset ? index - Math.sign(offset) : undefined,
    /** Where a pane stands under the finger, or comes to rest. */
    placePane: (pane: number): CSSProperties => ({
      transform: `translateX(${shift ? `calc(${placeOf(pane)} + ${shift}px)` : placeOf(pane)})`,
      transition: isDragging ? 'none' : 'transform var(--duration-slide) var(--ease-out)',
    }),
  }
}

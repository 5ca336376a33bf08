import { useEffect, useRef, useState } from 'react'
import { clampPanelDrag, NO_PANEL_SWIPE_ATTR, scrollsSideways, settlePanel, swipeDirection } from './swipePanels'

interface SwipePanelsOptions {
  container: HTMLElement | null
  panel: number
  panelCount: number
  onChange: (panel: number) => void
  enabled?: boolean
  /**
   * Whether the panel moves with the finger. If false, a swipe changes no state before its end, so nothing is rendered
   * meanwhile.
   */
  follow?: boolean
  /**
   * How far the finger must move to change the panel, in px. By default, `settlePanel` decides by distance and speed.
   */
  settlePx?: number
}

const AT_REST = { offset: 0, isDragging: false }

/** Changes the panel by horizontal swipes, and leaves all other touches to the page. */
export function useSwipePanels(options: SwipePanelsOptions): { offset: number; isDragging: boolean } {
  const { container, panel, panelCount, onChange, enabled = true, follow = true, settlePx } = options
  const [drag, setDrag] = useState(AT_REST)
  const latest = useRef({ panel, onChange })
  useEffect(() => {
    latest.current = { panel, onChange }
  })

  useEffect(() => {
    if (!enabled || !container || panelCount <= 1) return
    let touch: Touch | undefined
    const publish = (next: typeof AT_REST) => follow && setDrag(next)

    const start = (event: TouchEvent) => {
      const [finger] = event.touches
      if (event.touches.length !== 1 || !finger) return
      touch = {
        x: finger.clientX,
        y: finger.clientY,
        time: Date.now(),
        width: container.clientWidth || window.innerWidth || 0,
        offset: 0,
        isRefused: !!(event.target as Element).closest(`[${NO_PANEL_SWIPE_ATTR}]`),
      }
      publish(AT_REST)
    }

    const move = (event: TouchEvent) => {
      const [finger] = event.touches
      if (!touch || touch.isRefused || event.touches.length !== 1 || !finger) return
      const deltaX = finger.clientX - touch.x
      if (!touch.direction) {
        const direction = swipeDirection(deltaX, finger.clientY - touch.y)
        if (!direction) return
        touch.direction =
          direction === 'horizontal' && scrollsSideways(event.target as Element) ? 'vertical' : direction
      }
      if (touch.direction === 'vertical') return
      if (event.cancelable) event.preventDefault()
      touch.offset = clampPanelDrag({ deltaX, width: touch.width, panel: latest.current.panel, panelCount })
      publish({ offset: touch.offset, isDragging: true })
    }

    const reset = () => {
      const wasDragging = touch?.direction === 'horizontal'
      touch = undefined
      if (wasDragging) publish(AT_REST)
    }

    const end = () => {
      const swipe = touch
      reset()
      if (swipe?.direction !== 'horizontal') return
      const { offset, width, time } = swipe
      const current = latest.current.panel
      const velocity = offset / Math.max(1, Date.now() - time)
      const target =
        settlePx === undefined
          ? settlePanel({ offset, velocity, width, panel: current, panelCount })
          : current - (Math.abs(offset) > settlePx ? Math.sign(offset) : 0)
      if (target !== current) latest.current.onChange(target)
    }

    container.addEventListener('touchstart', start, { passive: true })
    container.addEventListener('touchmove', move, { passive: false })
    container.addEventListener('touchend', end)
    container.addEventListener('touchcancel', reset)
    return () => {
      container.removeEventListener('touchstart', start)
      container.removeEventListener('touchmove', move)
      container.removeEventListener('touchend', end)
      container.removeEventListener('touchcancel', reset)
      reset()
    }
  }, [container, panelCount, enabled, follow, settlePx])

  return drag
}

interface Touch {
  x: number
  y: number
  time: number
  width: number
  offset: number
  /** The touch began in an element that excludes panel swipes. */
  isRefused: boolean
  /**
   * Only "horizontal" swipes change the panel. If a horizontal swipe scrolls a list, the direction is set to
   * "vertical", so that the panel stays.
   */
  direction?: 'horizontal' | 'vertical'
}

interface SwipePanelsRefOptions {
  index: number
  count: number
  onIndexChange: (index: number) => void
  enabled?: boolean
}

/** Returns a ref for the container in which horizontal swipes change the index. */
export function useSwipePanelsRef({ index, count, onIndexChange, enabled }: SwipePanelsRefOptions) {
  const [container, setContainer] = useState<HTMLElement | null>(null)
  useSwipePanels({ container, panel: index, panelCount: count, onChange: onIndexChange, enabled, follow: false })
  return setContainer
}

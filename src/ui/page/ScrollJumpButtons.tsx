import { ArrowDown, ArrowUp } from 'lucide-react'
import { useEffect, useRef, useState, type RefObject } from 'react'
import { nearestScroller } from '../layout/nearScroller'
import { gentleScroll } from '../layout/reducedMotion'
import { useOffsetAboveButtons } from '../layout/useOffsetAboveButtons'

interface ScrollJumpButtonsProps {
  threshold?: number
  hideDelay?: number
  /** The element that scrolls. Default: the nearest one around these buttons, or the window. */
  containerRef?: RefObject<HTMLElement | null>
  /** With 'bottom' there is only the button to the bottom, and it stays until the user is near the end. */
  mode?: 'both' | 'bottom'
  /** The end of the content isn't loaded yet, so the button to the bottom is always shown. */
  isEndAway?: boolean
  /** The height of whatever covers the lower edge of the window, in px. */
  cover?: number
}

const NEAR_VIEWS = 2

type Jump = 'top' | 'bottom'

/**
 * A button that jumps to the top or the bottom, depending on the direction in which the user scrolls. It disappears
 * soon after scrolling.
 */
export function ScrollJumpButtons(props: ScrollJumpButtonsProps) {
  const { threshold = 300, hideDelay = 2000, containerRef, mode = 'both', isEndAway, cover = 0 } = props
  const [passed, setJump] = useState<Jump>()
  const jump = isEndAway ? 'bottom' : passed
  const place = useRef<HTMLDivElement>(null)
  const step = useOffsetAboveButtons(place, jump !== undefined)

  useEffect(() => {
    const container = containerRef?.current ?? nearestScroller(place.current!)
    const source = container ?? window
    let previous = positionOf(container).top
    let timer: ReturnType<typeof setTimeout> | undefined

    const onScroll = () => {
      const { top, height, visible } = positionOf(container)
      const isNearEnd = top + visible >= height - threshold
      const isUpwards = top < previous
      const isDownwards = top > previous
      previous = top
      if (mode === 'bottom') {
        setJump(isNearEnd ? undefined : 'bottom')
        return
      }
      setJump((current) => {
        if (isUpwards && top > threshold) return 'top'
        if (isDownwards && !isNearEnd) return 'bottom'
        // The current button stays until the user is close to its target.
        const isArrived = current === 'top' ? top <= threshold : isNearEnd
        return isArrived ? undefined : current
      })
      clearTimeout(timer)
      timer = setTimeout(() => setJump(undefined), hideDelay)
    }

    source.addEventListener('scroll', onScroll, { passive: true })
    return () => {
      source.removeEventListener('scroll', onScroll)
      clearTimeout(timer)
    }
  }, [containerRef, threshold, hideDelay, mode])

  const scroll = () => {
    const container = containerRef?.current ?? nearestScroller(place.current!)
    const { top, height, visible } = positionOf(container)
    const end = jump === 'top' ? 0 : height - visible
    // If the target is far away, this jumps close to it first and animates only the rest. During a longer animation a
    // list may grow, and the scrolling would end too early.
    const start = Math.max(end - NEAR_VIEWS * visible, Math.min(end + NEAR_VIEWS * visible, top))
    if (start !== top) (container ?? window).scrollTo({ top: start })
    ;(container ?? window).scrollTo({ top: end, behavior: gentleScroll() })
  }
  return (
    <div
      ref={place}
      style={{ bottom: cover ? `calc(${cover}px + 0.5rem)` : undefined }}
      className="pointer-events-none fixed right-[calc(var(--pane-w)+var(--gutter))] bottom-[calc(var(--mobile-tabbar-height)+5.5rem)] z-float size-10"
    >
      {jump && (
        <button
          key={jump}
          type="button"
          aria-label={jump === 'top' ? '回到顶部' : '滚动到底部'}
          onClick={scroll}
          data-surface="raised"
          style={{ translate: `0 ${-step}px` }}
          className="pointer-events-auto relative grid size-full place-items-center rounded-full transition-[opacity,translate] duration-base after:absolute after:-inset-0.5 starting:opacity-0"
        >
          {jump === 'top' ? <ArrowUp className="size-4.5" /> : <ArrowDown className="size-4.5" />}
        </button>
      )}
    </div>
  )
}

function positionOf(container: HTMLElement | null) {
  const page = document.documentElement
  return container
    ? { top: container.scrollTop, height: container.scrollHeight, visible: container.clientHeight }
    : { top: window.scrollY, height: page.scrollHeight, visible: window.innerHeight }
}

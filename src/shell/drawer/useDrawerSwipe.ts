import { useEffect, useEffectEvent, useRef } from 'react'
import { NO_PANEL_SWIPE_ATTR, scrollsSideways } from '@/ui/page/swipePanels'

/** A swipe that opens the drawer must start within this distance from the left edge of the window. */
const EDGE_PX = 120
const DIRECTION_LOCK_PX = 10
const FLICK_PX = 5
const FLICK_SPEED = 0.4

interface DrawerSwipeOptions {
  isOpen: boolean
  open: () => void
  close: () => void
  /** In px. */
  drawerWidth: number
  enabled: boolean
  /** Called when the drawer starts to move, so that its content can be rendered. */
  onDragStart?: () => void
}

interface Touch {
  x: number
  y: number
  time: number
  /** The time of the `touchstart` event. */
  timeStamp: number
  wasOpen: boolean
  /** The touch belongs to another element or isn't a swipe of the drawer, so the rest of it is ignored. */
  isIgnored: boolean
  flick?: 'left' | 'right'
  isDragging: boolean
  /** From -drawerWidth (closed) to 0 (open). */
  offset: number
}

/**
 * Opens and closes the drawer by swiping. During a swipe the styles of panel and mask are changed directly, because a
 * render for each event would be too slow. At other times, CSS classes set the position.
 */
export function useDrawerSwipe(options: DrawerSwipeOptions) {
  const { enabled, drawerWidth } = options
  const panelRef = useRef<HTMLDivElement>(null)
  const maskRef = useRef<HTMLDivElement>(null)
  const isOpen = useEffectEvent(() => options.isOpen)
  const dragStarted = useEffectEvent(() => options.onDragStart?.())
  const settle = useEffectEvent((shallOpen: boolean) => (shallOpen ? options.open() : options.close()))

  useEffect(() => {
    const panel = panelRef.current
    const mask = maskRef.current
    if (!enabled || !panel || !mask) return
    let touch: Touch | undefined

    const offsetAt = ({ x, wasOpen }: Touch, clientX: number) =>
      Math.min(0, Math.max(-drawerWidth, clientX - x - (wasOpen ? 0 : drawerWidth)))
    const moveTo = (offset: number) => {
      const share = offset / drawerWidth
      Object.assign(panel.style, {
        transform: `translateX(${share * 100}%)`,
        transition: 'none',
        visibility: 'visible',
      })
      Object.assign(mask.style, { opacity: 1 + share, transition: 'none', visibility: 'visible' })
    }
    const letGo = () => {
      if (touch?.isDragging) for (const element of [panel, mask]) element.removeAttribute('style')
      touch = undefined
    }

    const start = ({ touches, target, timeStamp }: TouchEvent) => {
      const finger = touches[0]!
      // Only the first finger counts.
      if (touches.length > 1) return
      const wasOpen = isOpen()
      touch = {
        x: finger.clientX,
        y: finger.clientY,
        time: Date.now(),
        timeStamp,
        wasOpen,
        isIgnored:
          forbidsPanelSwipe(target as Element) ||
          (!wasOpen && (hasTextSelection() || isAboveThePage(target as Element))),
        isDragging: false,
        offset: wasOpen ? 0 : -drawerWidth,
      }
    }

    const move = ({ touches, target, timeStamp }: TouchEvent) => {
      // Chrome may deliver the last `touchmove` of one touch after the next touch has started. Such a late event is
      // ignored.
      if (!touch || touch.isIgnored || timeStamp < touch.timeStamp) return
      const deltaX = touches[0]!.clientX - touch.x
      const deltaY = touches[0]!.clientY - touch.y
      if (!touch.wasOpen && hasTextSelection()) return letGo()
      if (!touch.flick && Math.abs(deltaX) > FLICK_PX) touch.flick = deltaX > 0 ? 'right' : 'left'
      if (!touch.isDragging) {
        if (Math.abs(deltaX) > Math.abs(deltaY) && scrollsSideways(target as Element)) return
        if (Math.max(Math.abs(deltaX), Math.abs(deltaY)) <= DIRECTION_LOCK_PX) return
        const isWanted = touch.wasOpen ? touch.flick === 'left' : touch.flick === 'right' && touch.x <= EDGE_PX
        if (Math.abs(deltaY) > Math.abs(deltaX) || !isWanted) {
          touch.isIgnored = true
          return
        }
        touch.isDragging = true
        dragStarted()
      }
      touch.offset = offsetAt(touch, touches[0]!.clientX)
      moveTo(touch.offset)
    }

    const end = ({ touches, changedTouches }: TouchEvent) => {
      if (touches.length) return
      // The last `touchmove` may not have been delivered, so the final position is read here.
      if (touch?.isDragging && changedTouches?.[0]) touch.offset = offsetAt(touch, changedTouches[0].clientX)
      const swipe = touch
      letGo()
      if (!swipe?.isDragging) return
      const { wasOpen, offset, flick, time } = swipe
      const way = Math.abs(offset - (wasOpen ? 0 : -drawerWidth))
      const isFlick = way / Math.max(1, Date.now() - time) > FLICK_SPEED
      const isMostlyShown = offset > -drawerWidth / 2
      const shallOpen = wasOpen
        ? isMostlyShown && !(isFlick && flick === 'left')
        : isMostlyShown || (isFlick && flick === 'right')
      if (shallOpen !== wasOpen) settle(shallOpen)
    }

    const listeners = { touchstart: start, touchmove: move, touchend: end, touchcancel: letGo }
    const types = Object.keys(listeners) as (keyof typeof listeners)[]
    types.forEach((type) => document.addEventListener(type, listeners[type], { passive: true }))
    // Without this style, Chrome would also use the swipe to go back to the previous page. Lists that scroll sideways
    // still work.
    const { style } = document.documentElement
    style.touchAction = 'pan-y'
    return () => {
      style.touchAction = ''
      types.forEach((type) => document.removeEventListener(type, listeners[type]))
      letGo()
    }
  }, [enabled, drawerWidth])

  return { panelRef, maskRef }
}

const forbidsPanelSwipe = (element: Element): boolean => !!element.closest?.(`[${NO_PANEL_SWIPE_ATTR}]`)

/** Dialogs and sheets are outside of the page element. A swipe on them must not open the drawer. */
const isAboveThePage = (element: Element): boolean => {
  const page = document.querySelector('.app-root')
  return !!page && !page.contains(element)
}

function hasTextSelection(): boolean {
  const selection = document.getSelection()
  return !!selection && !selection.isCollapsed && selection.toString().trim() !== ''
}

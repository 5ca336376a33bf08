import { useLayoutEffect, useState, type RefObject } from 'react'
import { nearestScroller } from '../layout/nearScroller'
import { isScrollFast, afterFastScroll } from '../layout/scrollSpeed'
import { ScrollAnchor } from './ScrollAnchor'

/** A part of a list, in px from its top. */
export interface PixelRange {
  from: number
  to: number
}

export interface VisibleListRange {
  /** The part near the viewport. */
  near: PixelRange
  /** Like `near`, but unchanged during fast scrolling, so that rows that only fly past aren't rendered. */
  calm: PixelRange
  /** 0 until the list is visible for the first time. */
  width: number
  /** The list's `row-gap`, in px. */
  gap: number
  /** The root font size in px, which the user can change. */
  rem: number
  /** This item has to be rendered even if it isn't near the viewport any more: the scroll position depends on it. */
  anchorId?: string
}

/** How far beyond the viewport items are rendered, so that scrolling shows no blank space. */
const REACH_PX = 1200
const STEP_PX = 300

const NOWHERE: PixelRange = { from: 0, to: 0 }

/**
 * For lists that know the position of each item: tells which part of the list has to be rendered. When `items` change,
 * it corrects the scroll position, so that the user continues to see the same items.
 */
export function useVisibleListRange(list: RefObject<HTMLElement | null>, items: readonly unknown[]): VisibleListRange {
  const [reach, setReach] = useState<VisibleListRange>({ near: NOWHERE, calm: NOWHERE, width: 0, gap: 0, rem: 16 })
  const [anchor] = useState(() => new ScrollAnchor())
  useLayoutEffect(() => {
    const element = list.current!
    const scroller = nearestScroller(element) ?? document.documentElement
    // The browser must not correct the scroll position too.
    scroller.style.overflowAnchor = 'none'
    let callOff = () => {}
    const look = () => {
      callOff()
      const { top, width } = element.getBoundingClientRect()
      // A hidden page has no size. It keeps its last state until it is shown again.
      if (!width) return
      const above = scroller.getBoundingClientRect().top - top
      const anchorId = anchor.note(element)
      const from = Math.floor(above / STEP_PX) * STEP_PX - REACH_PX
      const to = Math.ceil((above + scroller.clientHeight) / STEP_PX) * STEP_PX + REACH_PX
      const gap = parseFloat(getComputedStyle(element).rowGap) || 0
      const rem = parseFloat(getComputedStyle(document.documentElement).fontSize)
      const isFlying = isScrollFast()
      if (isFlying) callOff = afterFastScroll(element, look)
      setReach((known) => {
        const near = known.near.from === from && known.near.to === to ? known.near : { from, to }
        const next = { near, calm: isFlying ? known.calm : near, width, gap, rem, anchorId }
        return isSame(known, next) ? known : next
      })
    }
    look()
    const sizes = new ResizeObserver(look)
    sizes.observe(scroller)
    scroller.addEventListener('scroll', look, { passive: true })
    return () => {
      callOff()
      sizes.disconnect()
      scroller.removeEventListener('scroll', look)
    }
  }, [list, anchor])
  useLayoutEffect(() => {
    anchor.restore(list.current!)
    anchor.note(list.current!)
  }, [list, anchor, reach, items])
  return reach
}

/** `anchorId` isn't compared. Otherwise the list would be rendered again for every row that the user scrolls past. */
const isSame = (one: VisibleListRange, other: VisibleListRange): boolean =>
  (['near', 'calm', 'width', 'gap', 'rem'] as const).every((name) => one[name] === other[name])

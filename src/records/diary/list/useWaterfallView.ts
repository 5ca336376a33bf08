import { useEffectEvent, useLayoutEffect, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { readItemPlaces, ScrollAnchor, type ItemPlace } from '@/ui/lists/ScrollAnchor'

/** The part of the list to render, and the measured heights of its cards. */
export interface WaterfallView {
  /** The width of the list; 0 until it has been visible. */
  width: number
  /** The root font size in pixels, which the user can change. */
  rem: number
  /** The range in which cards are rendered, in pixels from the top of the list. */
  from: number
  to: number
  /** The heights of cards that were rendered at this width, including the gap below each, by diary id. */
  heights: ReadonlyMap<string, number>
  /**
   * The card that keeps its position on the screen when other cards change. Undefined while the top of the list is
   * visible.
   */
  anchorId?: string
}

/** Cards are rendered this far beyond the viewport, so that fast scrolling doesn't show empty space. */
const REACH_PX = 1200
const STEP_PX = 300

const UNSEEN: WaterfallView = { width: 0, rem: 16, from: 0, to: 2 * REACH_PX, heights: new Map() }

interface WaterfallContent {
  /** When these change, cards may move to other columns, and the scroll position has to be corrected. */
  diaries: readonly unknown[]
  /** The card that was opened last. */
  openedId?: string
}

/** Tracks which part of the list is visible, and keeps the scroll position when cards change. */
export function useWaterfallView(container: RefObject<HTMLElement | null>, { diaries, openedId }: WaterfallContent) {
  const [view, setView] = useState(UNSEEN)
  const [anchor] = useState(() => new ScrollAnchor())
  const noteAnchor = useEffectEvent((places?: ItemPlace[]) => anchor.note(container.current!, openedId, places))

  useLayoutEffect(() => {
    const list = container.current!
    const scroller = nearestScroller(list) ?? document.body
    // Turns off the browser's scroll anchoring. Otherwise the browser could scroll to the end of the list whenever more
    // diaries are loaded.
    scroller.style.overflowAnchor = 'none'
    let known = UNSEEN
    let places: ItemPlace[] = []
    const look = () => {
      const { top, width } = list.getBoundingClientRect()
      // A hidden list has no width, so it can't be measured.
      if (!width) return
      const frame = scroller.getBoundingClientRect()
      const above = frame.top - top
      // A difference of less than a pixel comes from rounding.
      const isSameWidth = Math.abs(width - known.width) < 1
      // After a change of the width, the cards have already moved. `ScrollAnchor` then needs their previous positions, to
      // find the card that the user was looking at.
      if (isSameWidth) places = readItemPlaces(list)
      const anchorId = noteAnchor(places)

      // `from` and `to` only change every `STEP_PX` pixels, and both at once, because each change renders the list
      // again.
      const begin = Math.floor(above / STEP_PX) * STEP_PX
      const from = begin - REACH_PX
      const to = begin + (Math.ceil(frame.height / STEP_PX) + 1) * STEP_PX + REACH_PX
      if (isSameWidth && from === known.from && to === known.to) return
      const heights = new Map(isSameWidth ? known.heights : [])
      if (isSameWidth) places.forEach(({ id, height }) => heights.set(id, height))
      const rem = parseFloat(getComputedStyle(document.documentElement).fontSize)
      const isFirst = known === UNSEEN
      known = { width, rem, from, to, heights, anchorId }
      // When the width has changed, `flushSync` renders in the same frame. Otherwise the cards would flash in the old
      // number of columns.
      if (isSameWidth || isFirst) setView(known)
      else flushSync(() => setView(known))
    }
    look()
    // Observes the scroller. The list changes its height whenever other cards are rendered, so observing it would
    // measure all cards again each time.
    const observer = new ResizeObserver(look)
    observer.observe(scroller)
    scroller.addEventListener('scroll', look, { passive: true })
    return () => {
      observer.disconnect()
      scroller.removeEventListener('scroll', look)
    }
  }, [container])

  useLayoutEffect(() => {
    anchor.restore(container.current!)
    noteAnchor()
  }, [anchor, container, view, diaries])
  return view
}

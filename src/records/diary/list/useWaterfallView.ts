import { useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { nearestScroller } from '@/ui/layout/nearScroller'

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

/** The position of a rendered card in the window. */
interface CardPlace {
  id: string
  top: number
  height: number
}

const readPlaces = (list: HTMLElement): CardPlace[] =>
  [...list.querySelectorAll<HTMLElement>('[data-waterfall-card]')].map((card) => {
    const { top, height } = card.getBoundingClientRect()
    return { id: card.dataset.waterfallCard!, top, height }
  })

interface WaterfallContent {
  /**
   * The id of the newest diary. When it changes, all cards are distributed over the columns again, and the scroll
   * position has to be corrected.
   */
  newestId?: string
  /** The card that was opened last. */
  openedId?: string
}

/**
 * Tracks which part of the list is visible, and keeps the scroll position when cards change. The cards are the elements
 * with "data-waterfall-card".
 */
export function useWaterfallView(container: RefObject<HTMLElement | null>, { newestId, openedId }: WaterfallContent) {
  const [view, setView] = useState(UNSEEN)
  const anchor = useRef<CardPlace>(undefined)

  /** Of the cards whose upper edge is visible, returns the one that was opened last, otherwise the topmost one. */
  const findAnchor = useEffectEvent((places: readonly CardPlace[], frame: DOMRect) => {
    const inView = places.filter(({ top }) => top >= frame.top && top < frame.bottom)
    return inView.find(({ id }) => id === openedId) ?? inView.sort((a, b) => a.top - b.top)[0]
  })

  useLayoutEffect(() => {
    const list = container.current!
    const scroller = nearestScroller(list) ?? document.body
    // Turns off the browser's scroll anchoring. Otherwise the browser could scroll to the end of the list whenever more
    // diaries are loaded.
    scroller.style.overflowAnchor = 'none'
    let known = UNSEEN
    let places: CardPlace[] = []
    const look = () => {
      const { top, width } = list.getBoundingClientRect()
      // A hidden list has no width, so it can't be measured.
      if (!width) return
      const frame = scroller.getBoundingClientRect()
      const above = frame.top - top
      // A difference of less than a pixel comes from rounding.
      const isSameWidth = Math.abs(width - known.width) < 1
      // After a change of the width, the cards have already moved. `findAnchor` then needs their previous positions, to
      // find the card that the user was looking at.
      if (isSameWidth) places = readPlaces(list)
      anchor.current = above > 0 ? findAnchor(places, frame) : undefined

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
      known = { width, rem, from, to, heights, anchorId: anchor.current?.id }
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

  // When cards above have changed, this scrolls the anchor card back to its previous position on the screen.
  useLayoutEffect(() => {
    const list = container.current!
    const before = anchor.current
    const now = before && readPlaces(list).find(({ id }) => id === before.id)
    const scroller = nearestScroller(list)
    if (now && scroller && Math.abs(now.top - before.top) >= 1) scroller.scrollTop += now.top - before.top
  }, [container, view, newestId])
  return view
}

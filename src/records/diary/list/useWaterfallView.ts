import { useEffectEvent, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { nearestScroller } from '@/ui/layout/nearScroller'

/** Which part of the list is in reach, and how much room its cards take there. */
export interface WaterfallView {
  /** The width of the list; 0 while it has not been seen. */
  width: number
  /** The size of the letters, which the user chooses. */
  rem: number
  /** The stretch in which cards are drawn, in pixels from the top of the list. */
  from: number
  to: number
  /** Cards that were drawn at this width, each with the space below it. */
  heights: ReadonlyMap<string, number>
  /** The card that stays where it is when others change, once the list is scrolled. */
  restingId?: string
}

/** Cards are drawn this far beyond the visible part, so that a fast finger finds no blanks. */
const REACH_PX = 1200
const STEP_PX = 300

const UNSEEN: WaterfallView = { width: 0, rem: 16, from: 0, to: 2 * REACH_PX, heights: new Map() }

/** A card that is drawn, as it lies in the window. */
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
  /** When it changes, all cards are dealt anew. */
  newestId?: string
  /** The card that was opened last. */
  openedId?: string
}

/** Follows what one sees of the list. Elements that carry "data-waterfall-card" are its cards. */
export function useWaterfallView(container: RefObject<HTMLElement | null>, { newestId, openedId }: WaterfallContent) {
  const [view, setView] = useState(UNSEEN)
  const resting = useRef<CardPlace>(undefined)

  /** The card that was opened or, when it is out of view, the first that begins in view. */
  const findResting = useEffectEvent((places: readonly CardPlace[], frame: DOMRect) => {
    const inView = places.filter(({ top }) => top >= frame.top && top < frame.bottom)
    return inView.find(({ id }) => id === openedId) ?? inView.sort((a, b) => a.top - b.top)[0]
  })

  useLayoutEffect(() => {
    const list = container.current!
    const scroller = nearestScroller(list) ?? document.body
    // The browser would hold on to what stands below the list, and follow it down with every page.
    scroller.style.overflowAnchor = 'none'
    let known = UNSEEN
    let places: CardPlace[] = []
    const look = () => {
      const { top, width } = list.getBoundingClientRect()
      // A list that is out of view has no width.
      if (!width) return
      const frame = scroller.getBoundingClientRect()
      const above = frame.top - top
      // Less than a pixel is the browser's rounding.
      const isSameWidth = Math.abs(width - known.width) < 1
      // In another width the cards have moved already: what counts is where they were.
      if (isSameWidth) places = readPlaces(list)
      resting.current = above > 0 ? findResting(places, frame) : undefined

      // Both ends move on at the same moment: each move draws the list anew.
      const begin = Math.floor(above / STEP_PX) * STEP_PX
      const from = begin - REACH_PX
      const to = begin + (Math.ceil(frame.height / STEP_PX) + 1) * STEP_PX + REACH_PX
      if (isSameWidth && from === known.from && to === known.to) return
      const heights = new Map(isSameWidth ? known.heights : [])
      if (isSameWidth) places.forEach(({ id, height }) => heights.set(id, height))
      const rem = parseFloat(getComputedStyle(document.documentElement).fontSize)
      const isFirst = known === UNSEEN
      known = { width, rem, from, to, heights, restingId: resting.current?.id }
      // Within the same frame: else the cards would flash in columns of the old number.
      if (isSameWidth || isFirst) setView(known)
      else flushSync(() => setView(known))
    }
    look()
    // Not the list itself: its height changes by what is drawn.
    const observer = new ResizeObserver(look)
    observer.observe(scroller)
    scroller.addEventListener('scroll', look, { passive: true })
    return () => {
      observer.disconnect()
      scroller.removeEventListener('scroll', look)
    }
  }, [container])

  // Cards above were drawn or dealt anew: what one was looking at is still there.
  useLayoutEffect(() => {
    const list = container.current!
    const before = resting.current
    const now = before && readPlaces(list).find(({ id }) => id === before.id)
    const scroller = nearestScroller(list)
    if (now && scroller && Math.abs(now.top - before.top) >= 1) scroller.scrollTop += now.top - before.top
  }, [container, view, newestId])
  return view
}

import { useLayoutEffect, useState, type RefObject } from 'react'
import { nearestScroller } from '../layout/nearScroller'

/** A part of a list, in px from its top. */
export interface Stretch {
  from: number
  to: number
}

export interface ListInReach extends Stretch {
  /** 0 while the list has not been seen. */
  width: number
  /** Between its groups, as its style says. */
  gap: number
  /** The size of the letters, which the user chooses. */
  rem: number
}

/** Drawn this far beyond the view, so that a fast finger finds no blanks. */
const REACH_PX = 1200
const STEP_PX = 300

const isSame = (one: ListInReach, other: ListInReach): boolean =>
  Object.entries(one).every(([name, value]) => value === other[name as keyof ListInReach])

/** For lists that know where their things lie: which part of it is worth drawing. */
export function useStretchInReach(list: RefObject<HTMLElement | null>): ListInReach {
  const [reach, setReach] = useState<ListInReach>({ from: 0, to: 0, width: 0, gap: 0, rem: 16 })
  useLayoutEffect(() => {
    const element = list.current!
    const scroller = nearestScroller(element) ?? document.documentElement
    const look = () => {
      const { top, width } = element.getBoundingClientRect()
      // A page that is out of sight has no size, and comes back as it was.
      if (!width) return
      const frame = scroller.getBoundingClientRect()
      const from = Math.floor((frame.top - top) / STEP_PX) * STEP_PX - REACH_PX
      const to = Math.ceil((frame.top - top + scroller.clientHeight) / STEP_PX) * STEP_PX + REACH_PX
      const gap = parseFloat(getComputedStyle(element).rowGap) || 0
      const rem = parseFloat(getComputedStyle(document.documentElement).fontSize)
      const next = { from, to, width, gap, rem }
      setReach((known) => (isSame(known, next) ? known : next))
    }
    look()
    const sizes = new ResizeObserver(look)
    sizes.observe(scroller)
    scroller.addEventListener('scroll', look, { passive: true })
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', look)
    }
  }, [list])
  return reach
}

import { useLayoutEffect, useState, type RefObject } from 'react'
import { nearestScroller } from '../layout/nearScroller'
import { isScrollFast, whenScrollIsCalm } from '../layout/scrollPace'

/** A part of a list, in px from its top. */
export interface Stretch {
  from: number
  to: number
}

export interface ListInReach {
  /** What lies near the view. */
  near: Stretch
  /** The same, but while the list flies past it stays where that began: rows that fly past need not be drawn. */
  calm: Stretch
  /** 0 while the list has not been seen. */
  width: number
  /** Between its groups, as its style says. */
  gap: number
  /** The size of the letters, which the user chooses. */
  rem: number
}

/** Drawn this far beyond the view, so that a finger finds no blanks. */
const REACH_PX = 1200
const STEP_PX = 300

const NOWHERE: Stretch = { from: 0, to: 0 }

/** For lists that know where their things lie: which part of it is worth drawing. */
export function useStretchInReach(list: RefObject<HTMLElement | null>): ListInReach {
  const [reach, setReach] = useState<ListInReach>({ near: NOWHERE, calm: NOWHERE, width: 0, gap: 0, rem: 16 })
  useLayoutEffect(() => {
    const element = list.current!
    const scroller = nearestScroller(element) ?? document.documentElement
    let callOff = () => {}
    const look = () => {
      callOff()
      const { top, width } = element.getBoundingClientRect()
      // A page that is out of sight has no size, and comes back as it was.
      if (!width) return
      const above = scroller.getBoundingClientRect().top - top
      const from = Math.floor(above / STEP_PX) * STEP_PX - REACH_PX
      const to = Math.ceil((above + scroller.clientHeight) / STEP_PX) * STEP_PX + REACH_PX
      const gap = parseFloat(getComputedStyle(element).rowGap) || 0
      const rem = parseFloat(getComputedStyle(document.documentElement).fontSize)
      const isFlying = isScrollFast()
      if (isFlying) callOff = whenScrollIsCalm(element, look)
      setReach((known) => {
        const near = known.near.from === from && known.near.to === to ? known.near : { from, to }
        const next = { near, calm: isFlying ? known.calm : near, width, gap, rem }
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
  }, [list])
  return reach
}

const isSame = (one: ListInReach, other: ListInReach): boolean =>
  Object.entries(one).every(([name, value]) => value === other[name as keyof ListInReach])

import { useEffect, useState, type RefObject } from 'react'
import { floatPlace } from './floatPlace'

const LOOK_AGAIN_MS = 300

/** Buttons at the lower edge of their page, or at its end: they can't be scrolled from under what floats there. */
export const PAGE_EDGE = '[data-keep-clear=edge]'

/**
 * For what floats at the lower edge: how far it has to rise, in pixels, to lie over nothing that is marked
 * `data-keep-clear`. A tap there would else mean the wrong thing.
 */
export function useRiseClear(float: RefObject<HTMLElement | null>, marked = '[data-keep-clear]'): number {
  const [rise, setRise] = useState(0)
  useEffect(() => {
    const look = () => {
      const element = float.current
      if (!element) return
      const { left: x, width, height } = element.getBoundingClientRect()
      const y = Number.parseFloat(getComputedStyle(element).bottom)
      const boxes = [...document.querySelectorAll(marked)]
        .filter((other) => !other.closest('[inert]'))
        .map((other) => other.getBoundingClientRect())
        // Measured from the lower edge, above is below.
        .map(({ left, right, top, bottom }) => ({ left, right, top: innerHeight - bottom, bottom: innerHeight - top }))
      setRise(floatPlace({ x, y }, { width, height }, boxes).y - y)
    }
    look()
    // What scrolls by and what is loaded late both bring such buttons.
    const timer = setInterval(look, LOOK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [float, marked])
  return rise
}

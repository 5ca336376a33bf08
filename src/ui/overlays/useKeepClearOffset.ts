import { useEffect, useState, type RefObject } from 'react'
import { floatPlace } from './floatPlace'

const LOOK_AGAIN_MS = 300

/**
 * Buttons that stay at the bottom of a page. If a floating element covered one, the user couldn't scroll to reach it.
 */
export const PAGE_EDGE = '[data-keep-clear=edge]'

/**
 * For an element that floats at the lower edge: how many px it has to move up so that it covers nothing marked with
 * `data-keep-clear`. Otherwise a tap could press the wrong thing.
 */
export function useKeepClearOffset(float: RefObject<HTMLElement | null>, marked = '[data-keep-clear]'): number {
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
        // `floatPlace` only moves elements down, but this one has to move up. So all positions are measured from the
        // bottom of the window.
        .map(({ left, right, top, bottom }) => ({ left, right, top: innerHeight - bottom, bottom: innerHeight - top }))
      setRise(floatPlace({ x, y }, { width, height }, boxes).y - y)
    }
    look()
    // Checked regularly, because marked elements appear while the user scrolls and when content has loaded.
    const timer = setInterval(look, LOOK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [float, marked])
  return rise
}

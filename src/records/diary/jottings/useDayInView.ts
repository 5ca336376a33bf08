import { useEffect, useState, type RefObject } from 'react'

/** A day that begins less than this above the lower edge of the page doesn't count yet. */
const MARGIN_PX = 100

/** The heading of the latest day in view, read from the day separators (`DayLine`) within `page`. */
export function useDayInView(page: RefObject<HTMLElement | null>): string | undefined {
  const [heading, setHeading] = useState<string>()
  useEffect(() => {
    const root = page.current
    if (!root) return
    let frame = 0
    const read = () => {
      frame = 0
      const bottom = root.getBoundingClientRect().bottom - MARGIN_PX
      const lines = [...root.querySelectorAll<HTMLElement>('[data-day-line]')]
      const begun = lines.filter((line) => line.getBoundingClientRect().top < bottom).at(-1) ?? lines[0]
      if (begun) setHeading(begun.dataset.dayLine)
    }
    const schedule = () => void (frame ||= requestAnimationFrame(read))
    // Scroll events do not bubble, so they are captured. The first jottings appear without one, so changes of the list
    // are observed too.
    root.addEventListener('scroll', schedule, { capture: true, passive: true })
    const rows = new MutationObserver(schedule)
    rows.observe(root, { childList: true, subtree: true })
    return () => {
      root.removeEventListener('scroll', schedule, true)
      rows.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [page])
  return heading
}

import { useEffect, useState, type RefObject } from 'react'

/** A day only counts as visible if it begins at least this far above the lower edge of the page. */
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
    // Scroll events don't bubble, so they are captured. The first jottings appear without a scroll event, so changes of
    // the list are observed too.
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

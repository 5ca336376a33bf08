import { useEffect, useRef, type ReactNode } from 'react'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { lowerEdgeOfPage } from '../drag/followPress'
import { NOW_LINE, UNTIMED_PANEL } from './timelineDrags'

const ROOM = 72

/**
 * Opens the time axis near the present hour, where the night would lie above the composer and the day below it. Another
 * day chosen later leaves the page where it is: the calendar that it was chosen in stays in view.
 */
export function OpenAtNow({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  const hasOpened = useRef(false)
  useEffect(() => {
    if (!isActive || hasOpened.current) return
    hasOpened.current = true
    const line = find(box.current, NOW_LINE)
    if (!line) return
    const scroller = nearestScroller(line)
    const { top } = line.getBoundingClientRect()
    const lowest = lowerEdgeOfPage()
    if (top < lowest - ROOM) return
    // The todos without a time stay pinned above the hours.
    const panel = find(box.current, UNTIMED_PANEL)
    const pinned = panel ? parseFloat(getComputedStyle(panel).top) + panel.offsetHeight : 0
    const highest = (scroller?.getBoundingClientRect().top ?? 0) + pinned
    ;(scroller ?? window).scrollBy({ top: top - (highest + lowest) / 2, behavior: 'instant' })
  }, [isActive])
  return (
    // The switch between list and axis is pinned above them.
    <div ref={box} className="[--untimed-top:3.75rem]">
      {children}
    </div>
  )
}

const find = (box: HTMLElement | null, mark: object) =>
  box?.querySelector<HTMLElement>(`[${Object.keys(mark)[0]}]`) ?? undefined

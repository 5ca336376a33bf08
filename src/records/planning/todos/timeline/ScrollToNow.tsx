import { useEffect, useRef, type ReactNode } from 'react'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { lowerEdgeOfPage } from '../drag/trackDrag'
import { NOW_LINE, UNTIMED_PANEL } from './timelineDrags'

const ROOM = 72

/**
 * Scrolls to the current time when the timeline opens, if it would otherwise be hidden below the composer. When the
 * user selects another day later, the page doesn't scroll, so that the calendar stays in view.
 */
export function ScrollToNow({ isActive, children }: { isActive: boolean; children: ReactNode }) {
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
    // The sticky panel of todos without a time covers the top of the timeline, so the current time has to be visible
    // below it.
    const panel = find(box.current, UNTIMED_PANEL)
    const pinned = panel ? parseFloat(getComputedStyle(panel).top) + panel.offsetHeight : 0
    const highest = (scroller?.getBoundingClientRect().top ?? 0) + pinned
    ;(scroller ?? window).scrollBy({ top: top - (highest + lowest) / 2, behavior: 'instant' })
  }, [isActive])
  return (
    // The sticky panel starts below the switch between list and timeline, which is sticky too.
    <div ref={box} className="[--untimed-top:3.75rem]">
      {children}
    </div>
  )
}

const find = (box: HTMLElement | null, mark: object) =>
  box?.querySelector<HTMLElement>(`[${Object.keys(mark)[0]}]`) ?? undefined

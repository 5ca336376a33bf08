import { create } from 'zustand'

interface CalendarHover {
  /** The day that a dragged todo is held over. */
  hoverDate: string | null
  setHoverDate: (date: string | null) => void
}

export const useCalendarHoverStore = create<CalendarHover>()((set) => ({
  hoverDate: null,
  setHoverDate: (hoverDate) => set({ hoverDate }),
}))

/** Marks an element as a day on which todos can be dropped. */
export const calendarDay = (date: string) => ({ 'data-calendar-date': date })

/**
 * The calendar day under a pointer. An element that follows the pointer needs `pointer-events: none`, or it is found
 * instead.
 */
export const dayUnderPointer = ({ x, y }: { x: number; y: number }): string | null =>
  document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-calendar-date]')?.dataset.calendarDate ?? null

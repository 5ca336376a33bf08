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

/** The day under a pointer. Whatever follows the pointer itself must let the look-up through. */
export const dayUnderPointer = ({ x, y }: { x: number; y: number }): string | null =>
  document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-calendar-date]')?.dataset.calendarDate ?? null

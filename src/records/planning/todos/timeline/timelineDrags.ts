import { create } from 'zustand'
import type { Todo } from '@/services/TodosApi'
import { dayUnderPointer, useCalendarHoverStore } from '../drag/calendarHover'
import type { Span } from './timelineLayout'

interface TimelineDrag {
  /** The copy of the todo that follows the pointer outside the timeline. */
  floating?: { todo: Todo; left: number; top: number; width: number }
  /** The slot that a todo without a time would get if it were dropped now. */
  landing?: { todo: Todo; span: Span }
}

/**
 * What a drag shows outside the dragged block. It is kept in a store, so that only the components that show it render,
 * not the whole timeline.
 */
export const useTimelineDragStore = create<TimelineDrag>()(() => ({}))

export function endTimelineDrag(): void {
  useTimelineDragStore.setState({ floating: undefined, landing: undefined })
  useCalendarHoverStore.getState().setHoverDate(null)
}

/** Marks the panel of todos without a time. */
export const UNTIMED_PANEL = { 'data-untimed-todos': '' }

/** Marks the line at the current time. */
export const NOW_LINE = { 'data-timeline-now': '' }

export interface DropTarget {
  date?: string
  isUntimedPanel?: boolean
  isAxis?: boolean
  /** The hour under the pointer is hidden behind the sticky panel above the timeline. */
  isHidden?: boolean
  /** The pointer is below the last visible hour, so a todo without a time can't get one there. */
  isBelowAxis?: boolean
}

/**
 * Finds where a todo would be dropped. Where the sticky panel covers the timeline, the todo is dropped on the panel.
 */
export function dropTargetAt(point: { x: number; y: number }, axis: Element): DropTarget {
  const date = dayUnderPointer(point)
  if (date) return { date }
  if (document.elementFromPoint(point.x, point.y)?.closest('[data-untimed-todos]')) return { isUntimedPanel: true }
  const { top, bottom } = axis.getBoundingClientRect()
  const pinned = axis.parentElement?.querySelector('[data-untimed-todos]')
  const isHidden = !!pinned && point.y < pinned.getBoundingClientRect().bottom
  // Above the timeline, `isAxis` is false, because the user is probably dragging the todo to the calendar there.
  return { isAxis: point.y >= top, isHidden, isBelowAxis: point.y > bottom }
}

import { create } from 'zustand'
import type { Todo } from '@/services/TodosApi'
import { dayUnderPointer, useCalendarHoverStore } from '../drag/calendarHover'
import type { Span } from './timelineLayout'

interface TimelineDrag {
  /** The copy that follows the pointer off the axis. */
  floating?: { todo: Todo; left: number; top: number; width: number }
  /** Where a todo without a time would come to stand. */
  landing?: { todo: Todo; span: Span }
}

/** What is drawn of a drag outside of the dragged block. Only those who draw it listen, not the whole axis. */
export const useTimelineDragStore = create<TimelineDrag>()(() => ({}))

export function endTimelineDrag(): void {
  useTimelineDragStore.setState({ floating: undefined, landing: undefined })
  useCalendarHoverStore.getState().setHoverDate(null)
}

/** Marks the panel of todos without a time. */
export const UNTIMED_PANEL = { 'data-untimed-todos': '' }

/** Marks the present hour. */
export const NOW_LINE = { 'data-timeline-now': '' }

export interface DropTarget {
  date?: string
  isUntimedPanel?: boolean
  isAxis?: boolean
  /** An hour that is scrolled away under what is pinned above the axis. */
  isHidden?: boolean
  /** Below the last hour: for a todo that has a time this is still the end of the day. */
  isBelowAxis?: boolean
}

/** What a todo would be dropped on. The pinned panel may lie over the axis, and then it counts. */
export function dropTargetAt(point: { x: number; y: number }, axis: Element): DropTarget {
  const date = dayUnderPointer(point)
  if (date) return { date }
  if (document.elementFromPoint(point.x, point.y)?.closest('[data-untimed-todos]')) return { isUntimedPanel: true }
  const { top, bottom } = axis.getBoundingClientRect()
  const pinned = axis.parentElement?.querySelector('[data-untimed-todos]')
  const isHidden = !!pinned && point.y < pinned.getBoundingClientRect().bottom
  // Above it the user is on the way to the calendar.
  return { isAxis: point.y >= top, isHidden, isBelowAxis: point.y > bottom }
}

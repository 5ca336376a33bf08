import { timeToMinutes } from './timelineLayout'

/** Whole hours of the day. */
export interface HourRange {
  startHour: number
  endHour: number
}

interface Timed {
  time?: string | null
  endTime?: string | null
}

/**
 * Returns the hours to show, the todos with a time (earliest first) and the todos without a time. The hours are
 * extended so that every todo is visible.
 */
export function arrangeDay<Todo extends Timed>(todos: readonly Todo[], chosen: HourRange) {
  const isTimed = ({ time }: Todo) => !!time && timeToMinutes(time) <= 24 * 60
  const timed = todos.filter(isTimed).sort((a, b) => a.time!.localeCompare(b.time!))
  const starts = timed.map(({ time }) => Math.floor(timeToMinutes(time!) / 60))
  const ends = timed.map(({ time, endTime }) => Math.ceil(timeToMinutes(endTime || time!) / 60))
  return {
    startHour: Math.max(0, Math.min(chosen.startHour, ...starts)),
    endHour: Math.min(24, Math.max(chosen.endHour, ...ends)),
    timed,
    untimed: todos.filter((todo) => !isTimed(todo)),
  }
}

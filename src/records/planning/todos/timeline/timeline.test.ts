import { arrangeDay } from './arrangeDay'
import {
  blockStyle,
  dragSpan,
  endTimeForEstimate,
  keepEndAfterStart,
  minuteAt,
  minutesToPx,
  slotOf,
  spanBetween,
  spanFrom,
  spanOf,
  timeToMinutes,
  type DragMode,
} from './timelineLayout'
import { parseDisplayRange } from './useDisplayRange'

const at = (time: string): number => minutesToPx(timeToMinutes(time))
const text = (span: { start: number; end: number }) => Object.values(slotOf(span)).join('-')

test.each([
  ['10:07', '10:00-11:00'],
  ['10:08', '10:15-11:15'],
  ['23:30', '23:30-24:00'],
  ['24:00', '23:45-24:00'],
])('a click at %s marks %s', (time, slot) => {
  expect(text(spanFrom(minuteAt(at(time))))).toBe(slot)
})

test('time is marked in either direction, and never outside of the day', () => {
  expect(text(spanBetween(minuteAt(at('14:00')), minuteAt(at('13:00'))))).toBe('13:00-14:00')
  expect([minuteAt(-40), minuteAt(1100)]).toEqual([0, 1440])
})

test.each<[string, DragMode, string, string]>([
  ['09:00-10:00', 'move', '00:45', '09:45-10:45'],
  ['23:00-23:30', 'move', '02:00', '23:30-24:00'],
  ['09:00-10:00', 'move', '-12:00', '00:00-01:00'],
  ['09:00-10:00', 'end', '-03:00', '09:00-09:30'],
  ['23:45-24:00', 'end', '01:00', '23:45-24:00'],
  ['09:00-10:00', 'start', '02:00', '09:30-10:00'],
])('%s with its %s dragged by %s becomes %s', (slot, mode, by, result) => {
  const [time, endTime] = slot.split('-')
  const travel = by.startsWith('-') ? -at(by.slice(1)) : at(by)
  expect(text(dragSpan(spanOf({ time, endTime }), mode, travel))).toBe(result)
})

test('a todo without an end, and a very short one, are as high as a slot', () => {
  expect(blockStyle(spanOf({ time: '09:00' }))).toEqual({ top: 396, height: 22 })
  expect(blockStyle(spanOf({ time: '09:00', endTime: '09:10' })).height).toBe(22)
  expect(blockStyle(spanOf({ time: '09:00', endTime: '11:00' })).height).toBe(88)
})

test.each([
  ['09:00', 600, '09:30'],
  ['09:00', 2700, '09:45'],
  ['23:50', 1500, '24:00'],
  ['24:00', 1500, null],
  ['09:00', undefined, null],
])('a todo at %s that takes %s seconds ends at %s', (time, seconds, end) => {
  expect(endTimeForEstimate(time, seconds)).toBe(end)
})

test.each([
  ['09:30', '09:00', '09:45'],
  ['23:50', '23:30', '24:00'],
  ['09:00', '09:20', '09:20'],
])('a slot from %s to %s ends at %s', (time, endTime, end) => {
  expect(keepEndAfterStart(time, endTime).endTime).toBe(end)
})

test.each(['9-9', '8-25', 'a-b', '7.5-20', null])('%s is not a valid range of hours', (stored) => {
  expect(parseDisplayRange(stored)).toEqual({ startHour: 0, endHour: 24 })
})

test('the hours are extended so that every todo is visible', () => {
  const todos = [{ time: '21:30', endTime: '23:10' }, { time: '06:30' }, { time: null }]
  const day = arrangeDay(todos, parseDisplayRange('8-22'))
  expect(day).toMatchObject({ startHour: 6, endHour: 24, timed: [todos[1], todos[0]], untimed: [todos[2]] })
})

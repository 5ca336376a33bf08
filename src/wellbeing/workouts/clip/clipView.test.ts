/*
 * Checks the arithmetic of the timeline with plain numbers, without a component or a video.
 */
import { focusOn, formatClipTime, keepVisible, moveEnd, moveStart, zoomView } from './clipView'

test('zooming halves the visible part of a video down to 2 seconds, and keeps the chosen moment visible', () => {
  let view = { start: 0, span: 60 }
  // Each round replaces the view, so the six zooms build on each other. The fifth would give 1.875
  // seconds and is held at 2.
  const spans = Array.from({ length: 6 }, () => (view = zoomView(view, 2, 50, 60)).span)
  expect(spans).toEqual([30, 15, 7.5, 3.75, 2, 2])
  expect(view.start).toBeLessThan(50)
  expect(view.start + view.span).toBeGreaterThan(50)
})

test('the initial view shows the selection with a margin, or the whole video if the selection is too short', () => {
  // 4 seconds with half as much again make 6, centred on 14.5.
  expect(focusOn({ start: 12.5, end: 16.5 }, 60)).toEqual({ start: 11.5, span: 6 })
  expect(focusOn({ start: 3, end: 3.5 }, 60)).toEqual({ start: 0, span: 60 })
})

test('a selection is at least one second long and stays within the video', () => {
  expect(moveStart({ start: 2, end: 5 }, 9)).toEqual({ start: 4, end: 5 })
  expect(moveStart({ start: 0, end: 5 }, -0.1)).toEqual({ start: 0, end: 5 })
  expect(moveEnd({ start: 2, end: 5 }, 0, 60)).toEqual({ start: 2, end: 3 })
  expect(moveEnd({ start: 2, end: 5 }, 99, 60)).toEqual({ start: 2, end: 60 })
})

test('dragging a handle to the edge scrolls the view', () => {
  // The margin is 15 % of 10 seconds, so the view scrolls for times after 18.5. Second 19 then
  // lies 1.5 before the new edge at 20.5.
  expect(keepVisible({ start: 10, span: 10 }, 19, 60)).toEqual({ start: 10.5, span: 10 })
  expect(keepVisible({ start: 10, span: 10 }, 15, 60)).toEqual({ start: 10, span: 10 })
  expect(keepVisible({ start: 50, span: 10 }, 60, 60)).toEqual({ start: 50, span: 10 })
})

// Rounding comes before the split into minutes and seconds, so 59.96 gives 1:00.0 and not 0:60.0.
test.each([
  [65.34, '1:05.3'],
  [9.96, '0:10.0'],
  [59.96, '1:00.0'],
  [-1, '0:00.0'],
  [Infinity, '0:00.0'],
])('%f seconds are formatted as %s', (seconds, text) => expect(formatClipTime(seconds)).toBe(text))

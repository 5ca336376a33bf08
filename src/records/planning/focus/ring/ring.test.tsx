/*
 * Tests the ring from the inside out: first the animation class with a clock set by hand, then the
 * duration arithmetic as tables, and last the whole component through DOM events.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { secondsAtAngle, withUnit } from './durations'
import { FocusCountdownRing } from './FocusCountdownRing'
import { RingMotion, type RingFace } from './RingMotion'

test('the ring moves between whole seconds, never goes back for a late one, and jumps when the given time jumps', () => {
  let now = 0
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  const seen: number[] = []
  const motion = new RingMotion((seconds) => void seen.push(seconds))
  const face: RingFace = { seconds: 60, reference: 60, status: 'running', isStopwatch: false }
  // Advances the clock, then returns what this call of `show` drew. `show` draws at once, so no
  // animation frame has to pass.
  const at = (milliseconds: number, seconds: number) => {
    now += milliseconds
    motion.show({ ...face, seconds })
    return Number(seen.at(-1)!.toFixed(1))
  }
  // At 1500 ms the ring is at 58.5, so the late 59 is ignored. The 58 is slightly ahead of 58.4
  // and is taken. 40 and 50 are more than 2 seconds away, so they apply directly, even upwards.
  expect([at(0, 60), at(1500, 59), at(100, 58), at(0, 40), at(0, 50)]).toEqual([60, 58.5, 58, 40, 50])
  motion.stop()
  vi.restoreAllMocks()
})

// In order: zero is raised to 1 second, 245 minutes are cut to 180 while the 30 seconds stay, 31
// is cut to 30, and 75 seconds are cut to 59.
test.each([
  [1500, 'minutes', 0, 180, 1],
  [1530, 'minutes', 245, 180, 180 * 60 + 30],
  [300, 'minutes', 31, 30, 1800],
  [1500, 'seconds', 75, 59, 1559],
] as const)('%i s with %s %i, at most %i, is %i s', (total, unit, value, max, expected) =>
  expect(withUnit(total, unit, value, max)).toBe(expected),
)

// `y` grows downwards as on the screen, so (0, -1) is the top. That is 0 seconds, raised to 1.
test.each([
  [0, -1, 1],
  [1, 0, 900],
  [0, 1, 1800],
  [-1, 0, 2700],
])('a press at %i, %i means %i s of an hour', (x, y, expected) => expect(secondsAtAngle(x, y, 3600)).toBe(expected))

/**
 * Feeds each change back as props, as a real parent has to; otherwise the numbers would never
 * move.
 */
function SetRing() {
  const [seconds, setSeconds] = useState(1500)
  return (
    <FocusCountdownRing
      remainingSeconds={seconds}
      totalSeconds={seconds}
      status="idle"
      editable
      onTimeChange={setSeconds}
    />
  )
}

test('a number can be changed by typing, wheel and keys; Escape restores the old value', () => {
  render(<SetRing />)
  const edit = () => {
    fireEvent.click(screen.getByRole('button', { name: /专注分钟/ }))
    return screen.getByRole('textbox', { name: '原地输入时长' })
  }
  const field = edit()
  // The field is expected to drop the letter, leaving 45, which the arrow key raises to 46.
  fireEvent.change(field, { target: { value: '4x5' } })
  fireEvent.keyDown(field, { key: 'ArrowUp' })
  fireEvent.blur(field)
  expect(screen.getByRole('button', { name: '专注分钟 46' })).toBeTruthy()
  // One step up to 47, which Escape then takes back to 46, the value when the field was opened.
  fireEvent.wheel(edit(), { deltaY: -100 })
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Escape' })
  fireEvent.keyDown(screen.getByRole('button', { name: '专注分钟 46' }), { key: 'PageDown' })
  fireEvent.wheel(screen.getByRole('button', { name: '专注秒数 0' }), { deltaY: -100 })
  expect(screen.getByRole('button', { name: '专注分钟 41' })).toBeTruthy()
  expect(screen.getByRole('button', { name: '专注秒数 1' })).toBeTruthy()
})

test('a ring that can be turned reports the time under the finger, and can be changed by keys', () => {
  const onSeek = vi.fn()
  render(<FocusCountdownRing remainingSeconds={600} totalSeconds={1200} status="running" onSeek={onSeek} />)
  const ring = screen.getByRole('slider', { name: '倒计时圆环' })
  // Reporting the pointer as captured makes the move below count as part of the drag.
  Object.assign(ring, { setPointerCapture: () => undefined, hasPointerCapture: () => true })
  // The test DOM has no layout. This size puts the centre at (100, 100), so both points lie on the
  // edge: a quarter and a half of 1200 seconds.
  vi.spyOn(ring, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 200, 200))
  fireEvent.pointerDown(ring, { clientX: 200, clientY: 100 })
  fireEvent.pointerMove(ring, { clientX: 100, clientY: 200 })
  fireEvent.keyDown(ring, { key: 'ArrowDown' })
  // The last value is 540, one minute below 600, because the mock never changes
  // `remainingSeconds`.
  expect(onSeek.mock.calls).toEqual([[300], [600], [540]])
})

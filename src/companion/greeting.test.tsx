/*
 * Checks on a fake clock when `LanxiGreeting` starts and ends its greeting, by comparing the label
 * of each button with the one it has while waiting.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { LanxiGreeting } from './LanxiGreeting'

const WAIT = '让岚汐打个招呼'
/**
 * True means that the companion is waiting, false that it is greeting, in the order of the
 * buttons.
 */
const labels = () => screen.getAllByRole('button').map((button) => button.getAttribute('aria-label') === WAIT)
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('IntersectionObserver', undefined)
})
afterEach(() => vi.useRealTimers())

test('a companion greets once by itself, and two never greet at the same time', async () => {
  render(
    <>
      <LanxiGreeting />
      <LanxiGreeting autoPlay={false} />
    </>,
  )
  const [first, second] = screen.getAllByRole('button')
  expect(labels()).toEqual([true, true])
  await pass(700)
  expect(labels()).toEqual([false, true])
  // The first companion is still greeting, so this click must change nothing.
  fireEvent.click(second!)
  expect(labels()).toEqual([false, true])
  await pass(4_800)
  expect(labels()).toEqual([true, true])
  await pass(5_000)
  expect(labels()).toEqual([true, true])

  fireEvent.click(second!)
  expect(labels()).toEqual([true, false])
  // This click ends the second companion's own greeting, so that the first one is free to start at
  // once.
  fireEvent.click(second!)
  fireEvent.click(first!)
  expect(labels()).toEqual([false, true])
})

test('with reduced motion the companion stands still', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener() {}, removeEventListener() {} }))
  render(<LanxiGreeting />)
  await pass(1_000)
  expect(labels()).toEqual([true])
  expect(screen.getByRole<HTMLButtonElement>('button').disabled).toBe(true)
})

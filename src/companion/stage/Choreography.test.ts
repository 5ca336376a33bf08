/*
 * Runs `Choreography` without a page: each test passes in situations with `follow` or events with
 * `react`, moves the fake clock and reads phase and motion through `now`. The waiting times are
 * sums of the motion, dwell and settling times used by the class, so a change to one of those has
 * to be repeated here.
 */
import { Choreography, type Situation } from './Choreography'

const idle: Situation = { canMove: true, isWanted: false, riseMs: 1_814 }
const engaged = { ...idle, isWanted: true }

let figure: Choreography
const now = () => [figure.current().phase, figure.current().motion]
beforeEach(() => {
  vi.useFakeTimers()
  // With 0, the pause before an idle motion is exactly 7,000 ms. Otherwise it could be nearly
  // 16,000 ms.
  vi.spyOn(Math, 'random').mockReturnValue(0)
  figure = new Choreography()
  // Until a situation with `canMove` is known, `react` does nothing.
  figure.follow(idle)
})
afterEach(() => vi.useRealTimers())

test('the companion stands up while the composer is in use, moves now and then, and lies down 5 s later', () => {
  figure.follow(engaged)
  expect(now()).toEqual(['rising', undefined])
  vi.advanceTimersByTime(1_814)
  expect(now()).toEqual(['stand', undefined])
  vi.advanceTimersByTime(7_000)
  expect(now()).toEqual(['stand', 'idle'])
  // The idle motion ends here and the timer for the next one starts, which `follow(idle)` then has
  // to cancel.
  vi.advanceTimersByTime(3_600)

  figure.follow(idle)
  vi.advanceTimersByTime(4_900)
  expect(now()[0]).toBe('stand')
  vi.advanceTimersByTime(100)
  expect(now()).toEqual(['settling', undefined])
  vi.advanceTimersByTime(1_450)
  expect(now()).toEqual(['rest', undefined])
  expect(vi.getTimerCount()).toBe(0)
})

test('a reply makes the companion stand up at once, each cue is played once, and writing lasts until the reply is there', () => {
  figure.follow({ ...idle, motion: 'think', cueKey: 'think' })
  expect(now()).toEqual(['stand', 'think'])
  figure.follow({ ...engaged, motion: 'think', cueKey: 'think' })
  expect(now()).toEqual(['stand', 'think'])

  figure.follow({ ...idle, motion: 'reply', cueKey: 'reply' })
  vi.advanceTimersByTime(60_000)
  expect(now()).toEqual(['stand', 'reply'])
  figure.react('notice')
  expect(now()).toEqual(['stand', 'notice'])
  // When the 4,000 ms of `notice` are over, `endMotion` finds `reply` still in the situation and
  // plays it again.
  vi.advanceTimersByTime(4_000)
  expect(now()).toEqual(['stand', 'reply'])
  figure.follow(idle)
  expect(now()).toEqual(['stand', undefined])
  vi.advanceTimersByTime(5_000 + 1_450)
  expect(now()).toEqual(['rest', undefined])
})

test('a failed reply ends the thinking, but not the warning', () => {
  figure.follow({ ...idle, motion: 'think' })
  figure.react('notice')
  // The cue is gone, but `isReaction` keeps `follow` from calling `endMotion`, so the warning runs
  // its full time.
  figure.follow(idle)
  expect(now()).toEqual(['stand', 'notice'])
  vi.advanceTimersByTime(4_000)
  expect(now()).toEqual(['stand', undefined])
})

test('a sleeping companion stands up to celebrate, and lies down 5 s later', () => {
  figure.react('celebrate')
  expect(now()).toEqual(['stand', 'celebrate'])
  // The 5 s count from the end of the motion: 4,000 ms of celebrating, then 4,900 of the 5,000 ms
  // of standing.
  vi.advanceTimersByTime(4_000 + 4_900)
  expect(now()).toEqual(['stand', undefined])
  vi.advanceTimersByTime(100 + 1_450)
  expect(now()).toEqual(['rest', undefined])
})

test('the companion stands up to speak and lies down right after it, unless the user has begun to write', () => {
  const say = { ...idle, motion: 'speak', isPassing: true } as const
  figure.follow(say)
  expect(now()).toEqual(['stand', 'speak'])
  figure.follow(idle)
  expect(now()).toEqual(['settling', undefined])
  // The same cue plays again because `follow(idle)` has cleared `answered`. It also interrupts the
  // settling.
  figure.follow(say)
  figure.follow(engaged)
  expect(now()).toEqual(['stand', undefined])
})

test('a companion that nobody sees does not move and has no timer', () => {
  figure.follow({ ...engaged, motion: 'reply' })
  figure.follow({ ...engaged, motion: 'reply', canMove: false })
  figure.react('celebrate')
  expect(now()).toEqual(['rest', undefined])
  expect(vi.getTimerCount()).toBe(0)
  // `stop` has forgotten the cue, so the reply that was already played starts again.
  figure.follow({ ...engaged, motion: 'reply' })
  expect(now()).toEqual(['stand', 'reply'])
})

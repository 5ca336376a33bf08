/*
 * Drives real runs of both courses with a fake clock, and checks the guidance functions directly
 * with plain data. Timers and `Date.now()` advance together, unless a test moves the system time
 * alone to imitate a sleeping phone.
 */
import { breathingCourse, patternOf } from './breathingCourse'
import { nearestLength, stepAt, stepsOf } from './guidanceScript'
import { meditationCourse, seekTo } from './meditationCourse'
import { PracticeRun, statusOf } from './PracticeRun'

beforeEach(() => {
  vi.useFakeTimers()
  // `PracticeRun` listens for `visibilitychange` on `document`. A bare event target is enough for
  // that and lets a test dispatch the event itself.
  vi.stubGlobal('document', new EventTarget())
})
afterEach(() => {
  // Each test has to end or complete its runs, because an interval that is still active fails
  // here. The count must be read before the real timers return.
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})

const seconds = (count: number) => vi.advanceTimersByTime(count * 1000)
const step = (text: string, duration: number) => ({ text, duration })

test.each([
  ['4-0-6-0', { inhale: 4, holdIn: 0, exhale: 6, holdOut: 0 }, 'iiiieeeeeeii'],
  ['zeros alone', { inhale: 0, holdIn: 0, exhale: 0, holdOut: 0 }, 'iiiieeeeeeii'],
  ['no inhale', { inhale: 0, holdIn: 1, exhale: 2, holdOut: 0 }, 'heeheeheehee'],
])('a breathing pattern of %s skips phases of zero seconds', (_, pattern, expected) => {
  const run = new PracticeRun(breathingCourse(patternOf(pattern)), 60, () => {})
  run.start()
  let heard = ''
  for (let second = 0; second < 12; second++) {
    // Takes the first letter of the phase, so both holds appear as "h". It is read before the
    // clock advances, so the first letter belongs to second 0.
    heard += run.store.getState().phase[0]
    seconds(1)
  }
  run.end()
  expect(heard).toBe(expected)
})

test('each run is reported once, with the seconds that were practised', () => {
  const report = vi.fn()
  const run = new PracticeRun(breathingCourse(patternOf(undefined)), 60, report)
  run.start()
  // Nothing was practised yet, so this stop must not produce a report.
  run.stop()
  run.start()
  seconds(20)
  run.pause()
  seconds(100)
  run.start()
  seconds(5)
  expect(report).not.toHaveBeenCalled()
  run.stop()
  run.start()
  // Ten seconds more than the length: the run halts itself at 60 and reports 60.
  seconds(70)
  expect(statusOf(run.store.getState())).toBe('completed')
  run.again()
  seconds(3)
  run.end()
  run.end()
  // The 25 is 20 + 5 seconds around a pause whose 100 seconds don't count. The second `end` adds
  // no call.
  expect(report.mock.calls).toEqual([[25], [60], [3]])
})

test('a meditation uses the system clock, and time that was skipped does not count as practised', () => {
  const report = vi.fn()
  const run = new PracticeRun(meditationCourse, 300, report)
  run.change((state) => seekTo(state, 200))
  // A run that never started counts as paused once its remaining time differs from its length. The
  // `stop` that follows brings back the full 300 seconds.
  expect(statusOf(run.store.getState())).toBe('paused')
  run.stop()
  run.start()
  seconds(10)
  // The phone sleeps for a minute, during which no timers run.
  vi.setSystemTime(Date.now() + 60_000)
  document.dispatchEvent(new Event('visibilitychange'))
  // 300 - 10 - 60 = 230: the event alone brings the state up to date, without waiting for a tick.
  expect(run.store.getState().remaining).toBe(230)
  run.change((state) => seekTo(state, 5))
  seconds(30)
  // 75 is the 70 seconds before the seek plus the last 5. The 225 skipped seconds are missing from
  // it.
  expect([statusOf(run.store.getState()), report.mock.calls]).toEqual(['completed', [[75]]])
})

const script = (minutes: number) => ({ minutes, steps: [step(String(minutes), minutes * 60)] })
const scripted = { durationScripts: [script(15), script(5), script(10)] }
// 450 is equally far from 300 and 600, so the shorter one wins. Steps of 50 + 40 seconds are
// rounded up to two full minutes, and an exercise without any steps gets one minute.
test.each([
  [scripted, 420, 300, '5'],
  [scripted, 450, 300, '5'],
  [scripted, 451, 600, '10'],
  [scripted, 3600, 900, '15'],
  [{ steps: [step('a', 50), step('b', 40)] }, 3600, 120, 'a'],
  [{}, 3600, 60, undefined],
])('for %j a requested length of %i s becomes %i s', (exercise, asked, length, line) => {
  expect(nearestLength(exercise, asked)).toBe(length)
  expect(stepsOf(exercise, length)[0]?.text).toBe(line)
})

test('each line is shown for its duration, and the last one stays', () => {
  const steps = [step('a', 10), step('b', 10)]
  // At exactly 10 seconds the second line is already due, because a step ends when its duration
  // has elapsed.
  expect([0, 9, 10, 25].map((elapsed) => stepAt(steps, elapsed))).toEqual([0, 0, 1, 1])
  expect(stepAt([], 5)).toBe(-1)
})

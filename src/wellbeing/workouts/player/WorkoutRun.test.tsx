import { mockMediaPlayback } from '@/media/testPlayback'
import type { WorkoutPlan, WorkoutStep } from '@/services/WorkoutApi'
import { VoiceGuide } from '@/wellbeing/mindfulness/voice/VoiceGuide'
import { testCourse, testStep } from '../testCourses'
import { buildSegments, figuresOf } from './segments'
import { WorkoutRun, type RunResult } from './WorkoutRun'

/** A step with a recorded announcement and without preparation time. */
const step = (fields: Partial<WorkoutStep>) => testStep({ prepSeconds: 0, voiceUrl: '/step.mp3', ...fields })
const plan = (...steps: Partial<WorkoutStep>[]) =>
  testCourse(
    steps.map((fields, at) => step({ id: String(at), ...fields })),
    { restSeconds: 20 },
  )

const CLIP_MS = 300
let heard: string[]
let results: RunResult[]
let isScreenHeld = false
const release = async () => {
  isScreenHeld = false
}
const request = async () => {
  isScreenHeld = true
  return { release, addEventListener: () => undefined }
}

beforeEach(() => {
  vi.useFakeTimers()
  heard = mockMediaPlayback()
  const playing = vi.spyOn(HTMLMediaElement.prototype, 'play')
  const play = playing.getMockImplementation()!
  playing.mockImplementation(function (this: HTMLMediaElement) {
    if (!this.loop) setTimeout(() => this.dispatchEvent(new Event('ended')), CLIP_MS)
    return play.call(this)
  })
  results = []
  vi.stubGlobal('navigator', Object.assign(navigator, { wakeLock: { request } }))
})
afterEach(() => {
  runs.splice(0).forEach((run) => run.leave())
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const runs: WorkoutRun[] = []
const runOf = (course: WorkoutPlan) => {
  const run = new WorkoutRun(course, undefined, new VoiceGuide(), (result) => results.push(result))
  runs.push(run)
  return run
}
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
const clips = () => heard.filter((url) => /count|cue|step/.test(url)).map((url) => /([^/]+)\.mp3/.exec(url)![1])

test.each<[string, WorkoutPlan, number | undefined, string]>([
  ['two sets', plan({ sets: 2, restSeconds: 10 }), undefined, 'prep0 work30 rest10 prep0 work30'],
  ['the rest of the course', plan({ sets: 2 }), undefined, 'prep0 work30 rest20 prep0 work30'],
  ['no rest', plan({ sets: 2, restSeconds: 0 }), undefined, 'prep0 work30 prep0 work30'],
  ['repetitions', plan({ type: 'reps', reps: 12, durationSeconds: 3 }), undefined, 'prep0 work36'],
  ['one of two steps', plan({}, { prepSeconds: 3, durationSeconds: 5 }), 1, 'prep3 work5'],
])('%s', (_name, course, onlyStep, expected) => {
  const segments = buildSegments(course, onlyStep)
  expect(segments.map(({ kind, duration }) => kind + duration).join(' ')).toBe(expected)
})

test('with the voice off, a step of two sets takes 30 seconds, 10 of rest and 30 more', async () => {
  const run = runOf(plan({ sets: 2, restSeconds: 10 }))
  run.toggleVoice()
  run.start()
  const stands = async (seconds: number) => {
    await pass(seconds)
    const { segments, at, remaining } = run.store.getState()
    return `${segments[at]!.kind} ${remaining}`
  }
  expect(await stands(1)).toBe('work 29')
  expect(await stands(30)).toBe('rest 9')
  expect(await stands(10)).toBe('work 29')
  await pass(30)
  expect(results).toMatchObject([{ seconds: 70, done: [0], hasReachedEnd: true }])
  expect(heard.filter((url) => !url.startsWith('blob:'))).toEqual([])
})

test('twelve repetitions are counted aloud in 36 seconds', async () => {
  const course = plan({ type: 'reps', reps: 12, durationSeconds: 3, prepSeconds: 3 })
  const run = runOf(course)
  run.start()
  await pass(5)
  const begun = run.store.getState().segments[run.store.getState().at]!.kind
  await pass(40)
  expect(clips()).toEqual(['step', '3', '2', '1', 'start', ...Array.from({ length: 12 }, (_, at) => String(at + 1))])
  expect(begun).toBe('work')
  const segment = buildSegments(course)[1]!
  expect([36, 33.5, 33, 3, 1].map((left) => figuresOf(course.steps[0]!, segment, left).value)).toEqual([
    '1个',
    '1个',
    '2个',
    '12个',
    '12个',
  ])
  // The final screen and the history show the same duration.
  expect(results).toMatchObject([{ done: [0], hasReachedEnd: true, seconds: run.store.getState().elapsed }])
})

test('after the phone has slept, the run continues at the set that is due, and time after the end does not count', async () => {
  const course = plan({ sets: 2, restSeconds: 10 }, { durationSeconds: 60 }, { durationSeconds: 60 })
  const run = runOf(course)
  run.toggleVoice()
  run.start()
  vi.setSystemTime(Date.now() + 120_000)
  document.dispatchEvent(new Event('visibilitychange'))
  // 70 seconds of the first step and 50 of the second have passed.
  expect(run.store.getState()).toMatchObject({ remaining: 10, done: [0], elapsed: 120 })
  vi.setSystemTime(Date.now() + 3600_000)
  await pass(1)
  expect(results).toMatchObject([{ seconds: 190, done: [0, 1, 2], hasReachedEnd: true }])
})

test('a countdown that was paused starts again, and switching the voice off silences it at once', async () => {
  const run = runOf(plan({ prepSeconds: 3 }))
  run.start()
  await pass(1.5)
  run.pause()
  await pass(0.1)
  run.resume()
  await pass(4.2)
  expect(clips()).toEqual(['step', '3', '2', 'step', '3', '2', '1', 'start'])
  run.toggleVoice()
  const sounding = vi.spyOn(HTMLMediaElement.prototype, 'play').mock.contexts as HTMLAudioElement[]
  expect(sounding.filter(({ paused }) => !paused)).toEqual([])
})

test('the screen is kept on only while a run is playing', async () => {
  const run = runOf(plan({}))
  await pass(0)
  expect(isScreenHeld).toBe(false)
  run.start()
  await pass(0)
  expect(isScreenHeld).toBe(true)
  run.pause()
  await pass(0)
  expect(isScreenHeld).toBe(false)
})

test('a running workout ignores changes to its course, except for new pictures', () => {
  const run = runOf(plan({}, {}))
  const signed = (mediaUrl: string, fields = {}) => plan({ mediaUrl, ...fields }, {})
  const first = signed('https://a.example/1?Signature=a')
  run.update(first)
  run.start()
  run.update(signed('https://a.example/1?Signature=b'))
  expect(run.store.getState().plan).toBe(first)
  run.update(signed('https://a.example/1', { sets: 3 }))
  expect(run.store.getState().plan).toBe(first)
  const drawn = signed('https://a.example/2?Signature=c')
  run.update(drawn)
  expect(run.store.getState().plan).toBe(drawn)
})

test('a skipped step does not count as done, and going back returns to the previous segment', async () => {
  const run = runOf(plan({ sets: 2 }, { prepSeconds: 3 }))
  run.toggleVoice()
  run.start()
  await pass(1)
  run.skip()
  expect(run.store.getState().at).toBe(5)
  run.back()
  expect(run.store.getState().at).toBe(4)
  run.skip()
  run.skip()
  expect(results).toMatchObject([{ done: [], hasReachedEnd: true }])
})

test('with the voice off, going back skips a preparation of 0 seconds and reaches the previous step', async () => {
  const run = runOf(plan({}, {}))
  run.toggleVoice()
  run.start()
  await pass(31)
  run.back()
  await pass(1.5)
  expect(run.store.getState()).toMatchObject({ at: 1, remaining: 29 })
})

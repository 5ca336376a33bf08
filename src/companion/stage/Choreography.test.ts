import { Choreography, type Wishes } from './Choreography'

const idle: Wishes = { canMove: true, isWanted: false, riseMs: 1_814 }
const engaged = { ...idle, isWanted: true }

let figure: Choreography
const now = () => [figure.current().phase, figure.current().motion]
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(Math, 'random').mockReturnValue(0)
  figure = new Choreography()
  figure.follow(idle)
})
afterEach(() => vi.useRealTimers())

test('it leans out while the field is in use, moves a little now and then, and lies down 5 s later', () => {
  figure.follow(engaged)
  expect(now()).toEqual(['rising', undefined])
  vi.advanceTimersByTime(1_814)
  expect(now()).toEqual(['stand', undefined])
  vi.advanceTimersByTime(7_000)
  expect(now()).toEqual(['stand', 'idle'])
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

test('an answer brings it up at once; each occasion moves it once, and writing goes on until the answer is there', () => {
  figure.follow({ ...idle, motion: 'think', cueKey: 'think' })
  expect(now()).toEqual(['stand', 'think'])
  figure.follow({ ...engaged, motion: 'think', cueKey: 'think' })
  expect(now()).toEqual(['stand', 'think'])

  figure.follow({ ...idle, motion: 'reply', cueKey: 'reply' })
  vi.advanceTimersByTime(60_000)
  expect(now()).toEqual(['stand', 'reply'])
  figure.react('notice')
  expect(now()).toEqual(['stand', 'notice'])
  vi.advanceTimersByTime(4_000)
  expect(now()).toEqual(['stand', 'reply'])
  figure.follow(idle)
  expect(now()).toEqual(['stand', undefined])
  vi.advanceTimersByTime(5_000 + 1_450)
  expect(now()).toEqual(['rest', undefined])
})

test('a reply that fails ends the thinking, not the sign that something is wrong', () => {
  figure.follow({ ...idle, motion: 'think' })
  figure.react('notice')
  figure.follow(idle)
  expect(now()).toEqual(['stand', 'notice'])
  vi.advanceTimersByTime(4_000)
  expect(now()).toEqual(['stand', undefined])
})

test('it celebrates out of its sleep and lies down 5 s later', () => {
  figure.react('celebrate')
  expect(now()).toEqual(['stand', 'celebrate'])
  vi.advanceTimersByTime(4_000 + 4_900)
  expect(now()).toEqual(['stand', undefined])
  vi.advanceTimersByTime(100 + 1_450)
  expect(now()).toEqual(['rest', undefined])
})

test('it comes up for a word and lies down right after it, unless somebody has begun to write', () => {
  const say = { ...idle, motion: 'speak', isPassing: true } as const
  figure.follow(say)
  expect(now()).toEqual(['stand', 'speak'])
  figure.follow(idle)
  expect(now()).toEqual(['settling', undefined])
  figure.follow(say)
  figure.follow(engaged)
  expect(now()).toEqual(['stand', undefined])
})

test('nobody sees it: nothing moves and no timer runs', () => {
  figure.follow({ ...engaged, motion: 'reply' })
  figure.follow({ ...engaged, motion: 'reply', canMove: false })
  figure.react('celebrate')
  expect(now()).toEqual(['rest', undefined])
  expect(vi.getTimerCount()).toBe(0)
  figure.follow({ ...engaged, motion: 'reply' })
  expect(now()).toEqual(['stand', 'reply'])
})

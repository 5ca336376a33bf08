/*
 * Drives the real player store through a fake audio element and a simulated clock. A test changes
 * the store or makes the newest element end, pause or fail, lets the pending work finish with
 * `settle`, then compares the store with the element. The store is shared by the whole file, so
 * `beforeEach` stops it before each test. A stop keeps the play mode, so a test that changes the
 * mode has to change it back.
 */
import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { getCachedMediaUrl } from '@/localdata/files/mediaWarmup'
import { useAudioPlayerStore, type AudioTrack } from './useAudioPlayerStore'

// No copy is ever found, so the store plays the track's own URL and has no copy to revoke.
vi.mock('@/localdata/files/mediaWarmup', () => ({
  getCachedMediaUrl: vi.fn(async () => null),
  warmMediaCache: vi.fn(async () => true),
}))

/**
 * Vitest moves `vi.mock` above the imports. Without `vi.hoisted` this function would not exist yet
 * when the factory runs.
 */
const getAudioById = vi.hoisted(() => vi.fn())
vi.mock('./audioFilesApi', () => ({ audioFilesApi: { getAudioById } }))

/** The audio elements that the player has created. They play and pause like in a browser, without sound. */
const elements: FakeAudio[] = []
class FakeAudio extends EventTarget {
  attributes = new Map<string, string>()
  paused = true
  ended = false
  volume = 1
  currentTime = 0
  duration = 100
  loop = false
  playbackRate = 1
  currentSrc = ''
  error: { code: number } | null = null
  constructor() {
    super()
    elements.push(this)
  }
  /**
   * Reads the attribute, so that `removeAttribute('src')` also empties `src`.
   */
  get src() {
    return this.attributes.get('src') ?? ''
  }
  set src(url: string) {
    this.error = null
    this.attributes.set('src', url)
  }
  getAttribute = (name: string) => this.attributes.get(name) ?? null
  removeAttribute = (name: string) => void this.attributes.delete(name)
  /**
   * The position goes back to 0, so a player that reloads has to seek again. The event comes in a
   * microtask, after the code that called `load` has finished.
   */
  load = () => {
    this.error = null
    this.currentTime = 0
    queueMicrotask(() => this.dispatchEvent(new Event('loadedmetadata')))
  }
  /**
   * Fails while `error` is set. Setting `src` or calling `load` clears it.
   */
  play = async () => {
    if (this.error) throw new Error('nothing to play')
    this.paused = false
    queueMicrotask(() => this.dispatchEvent(new Event('play')))
  }
  /**
   * Pausing twice sends one event, because the player counts the pauses that it did not ask for.
   */
  pause = () => {
    if (this.paused) return
    this.paused = true
    queueMicrotask(() => this.dispatchEvent(new Event('pause')))
  }
  /**
   * Sends the event at once, so a test can check the next track in the following line. No `pause`
   * event is sent.
   */
  end() {
    this.paused = true
    this.ended = true
    this.dispatchEvent(new Event('ended'))
    this.ended = false
  }
}
// `Date.now` follows the simulated clock too, and so does the time window in which the store
// counts pauses.
vi.useFakeTimers()

const player = () => useAudioPlayerStore.getState()
const song = (id: string, more: Partial<AudioTrack> = {}): AudioTrack => ({
  id,
  url: `blob:${id}`,
  filename: `${id}.mp3`,
  ...more,
})
/**
 * A `blob:` URL skips the cache lookup, so `loadSource` changes `current` before it returns.
 */
const list = [song('a'), song('b'), song('c')]
const settle = () => vi.advanceTimersByTimeAsync(1_000)

beforeEach(() => {
  vi.stubGlobal('Audio', FakeAudio)
  getAudioById.mockRejectedValue(new Error('unknown'))
  // Tests start as on a phone, where the store answers an unexpected pause by playing again.
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  // Also raises the number of the newest load, so late results of the previous test are ignored.
  player().stop()
})

test('a playlist stops at its end; shuffle never plays the same track twice in a row', async () => {
  player().loadSource(list[1]!, list, 1, true)
  await settle()
  elements.at(-1)!.end()
  expect(player().current?.id).toBe('c')
  await settle()
  elements.at(-1)!.end()
  expect(player()).toMatchObject({ isPlaying: false, currentTime: 0, current: { id: 'c' } })
  // From 'sequence' over 'loop' to 'shuffle'.
  player().cyclePlayMode()
  player().cyclePlayMode()
  // With three tracks shuffle moves on by 1 or 2 places, never by 0 or 3. As the step is random,
  // one round would prove little.
  for (let round = 0; round < 20; round += 1) {
    const last = player().current?.id
    elements.at(-1)!.end()
    expect(player().current?.id).not.toBe(last)
  }
  // Back to 'sequence', because `stop` does not reset the mode and the next tests expect the
  // list's order.
  player().cyclePlayMode()
})

test('a track that was deleted is not played next, and a renamed one shows its new name', async () => {
  player().loadSource(list[0]!, list, 0, true)
  await settle()
  player().rename({ id: 'a', filename: '退潮.mp3' })
  expect(player()).toMatchObject({ current: { filename: '退潮.mp3' }, isPlaying: true })
  // The list is now a, c and the index stays 0, so the track after a is c.
  player().remove(({ id }) => id === 'b')
  elements.at(-1)!.end()
  expect(player().current?.id).toBe('c')
  player().remove(({ id }) => id === 'c')
  expect(player()).toMatchObject({ current: null, isPlaying: false })
})

test('a second tap during the fade-out keeps the sound playing; after an interruption by the phone it plays again', async () => {
  player().loadSource(list[0]!, list, 0, true)
  await settle()
  player().toggle()
  // Still inside the fade-out: `isPlaying` is true, and the second `toggle` has to play instead of
  // starting another fade-out.
  await vi.advanceTimersByTimeAsync(100)
  player().toggle()
  await settle()
  expect([player().isPlaying, elements.at(-1)!.paused, elements.at(-1)!.volume]).toEqual([true, false, 1])
  // Pauses the element behind the store's back, as a phone does. `isPlaying` is still true, which
  // is how the store recognises an interruption.
  elements.at(-1)!.pause()
  await settle()
  expect(elements.at(-1)!.paused).toBe(false)
  player().toggle()
  await settle()
  expect([player().isPlaying, elements.at(-1)!.paused]).toEqual([false, true])
})

test('a track that loads slowly neither replaces a newer one nor plays after a stop', async () => {
  let decrypted = (_url: string) => undefined as void
  // Keeps the promise's `resolve`, so the test decides when the decryption ends.
  const resolveUrl = () => new Promise<string>((resolve) => (decrypted = resolve))
  player().loadSource(song('private', { url: '', resolveUrl }), [], -1, true)
  player().loadSource(list[0]!, list, 0, true)
  // The load of a has raised `newestLoad` from this load's number, so this URL is dropped.
  decrypted('blob:private')
  await settle()
  expect(player().current?.id).toBe('a')

  let found = (_copy: null) => undefined as void
  // Holds back the cache lookup, which only takes place for URLs that start with 'http'.
  vi.mocked(getCachedMediaUrl).mockReturnValueOnce(new Promise((resolve) => (found = resolve)))
  player().loadSource(song('far', { url: 'https://files.example/far.mp3' }), [], -1, true)
  player().stop()
  found(null)
  await settle()
  expect([player().current, player().isPlaying]).toEqual([null, false])
})

test('a recording pauses the player, which resumes only if it was playing before', async () => {
  player().loadSource(list[0]!, list, 0, true)
  await settle()
  player().suspendForRecording()
  // No `settle` before this check: for a recording the sound has to pause at once, without a
  // fade-out.
  expect(elements.at(-1)!.paused).toBe(true)
  player().resumeFromRecording()
  expect(player().isPlaying).toBe(true)
  player().toggle()
  await settle()
  player().suspendForRecording()
  player().resumeFromRecording()
  expect(player().isPlaying).toBe(false)
})

test('when the phone pauses the player again and again, it stays paused', async () => {
  player().loadSource(list[0]!, list, 0, true)
  await settle()
  // Three replays are allowed within 10 seconds. Four pauses, 500 ms apart, exceed that on their
  // own, whatever earlier tests have left in the count.
  for (let pauses = 0; pauses < 4; pauses += 1) {
    elements.at(-1)!.pause()
    await vi.advanceTimersByTimeAsync(500)
  }
  expect([player().isPlaying, elements.at(-1)!.paused]).toEqual([false, true])
})

test('in a browser a media key pauses and resumes the player', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(false)
  player().loadSource(list[0]!, list, 0, true)
  await settle()
  elements.at(-1)!.pause()
  await settle()
  expect([player().isPlaying, elements.at(-1)!.paused]).toEqual([false, true])
  // Starts the element directly, as a media key does. The store has to follow it.
  await elements.at(-1)!.play()
  await settle()
  expect([player().isPlaying, elements.at(-1)!.volume]).toEqual([true, 1])
})

test('a sound that stopped because the connection was lost resumes at the same position at the next tap', async () => {
  player().loadSource(list[0]!, list, 0, true)
  await settle()
  const element = elements.at(-1)!
  // The element now refuses to play until its source is set or loaded again, and `load` would put
  // the position at 0. The 42 at the end shows that the position survived.
  Object.assign(element, { currentTime: 42, error: { code: 2 } })
  element.dispatchEvent(new Event('error'))
  await settle()
  expect(player().isPlaying).toBe(false)
  player().toggle()
  await settle()
  expect([player().isPlaying, element.paused, element.currentTime]).toEqual([true, false, 42])
})

test('an expired URL is renewed, and the track resumes at the same position', async () => {
  getAudioById.mockResolvedValue({ url: 'https://files.example/a.mp3?signed=today' })
  const old = song('a', { url: 'https://files.example/a.mp3?signed=yesterday' })
  player().loadSource(old, [old], 0, true)
  await settle()
  const element = elements.at(-1)!
  element.currentTime = 42
  // A reload of the same track starts at the store's `currentTime`, not the element's, so the
  // store has to hear of the 42 first.
  element.dispatchEvent(new Event('timeupdate'))
  const fail = () => {
    element.error = { code: 4 }
    element.dispatchEvent(new Event('error'))
  }
  fail()
  // The store imports the API module only when it needs a new URL, so the test waits for the
  // result and not for a fixed time.
  await vi.waitFor(() => expect(element.src).toMatch(/today/))
  expect([player().isPlaying, element.currentTime]).toEqual([true, 42])
  // The API would return the same URL again, so the player has to give up here instead of renewing
  // forever.
  fail()
  await vi.waitFor(() => expect(player()).toMatchObject({ isPlaying: false, hasFailed: true }))
})

test('a host that refuses CORS is asked once more without it', async () => {
  vi.stubEnv('VITE_CORS_MEDIA_HOSTS', '.media.example')
  const url = 'https://a.media.example/sea.mp3'
  player().loadSource(song('sea', { url }), [], -1, true)
  await settle()
  const element = elements.at(-1)!
  expect(element.src).toBe(`${url}?vl-cors=1`)
  // The first error only drops the parameter and keeps playing. After the second the store asks
  // for a new URL, which `beforeEach` makes fail, so it stops.
  element.dispatchEvent(new Event('error'))
  await settle()
  expect([element.src, element.paused, player().isPlaying]).toEqual([url, false, true])
  element.dispatchEvent(new Event('error'))
  await settle()
  expect(player().isPlaying).toBe(false)
  vi.unstubAllEnvs()
})

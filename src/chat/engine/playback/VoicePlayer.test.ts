/*
 * Drives VoicePlayer with fake audio and fake timers to check pausing, resuming, fading, switching
 * and the state of the mini player. Each created element is pushed to `sounds`, so `sounds[1]`
 * belongs to the second playback. Players from `newPlayer` merge their patches into `messages`,
 * which shows the last reported value of each field.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePlayingItemStore } from './playingItem'
import { VoicePlayer, type VoicePlaybackPatch } from './VoicePlayer'

/** A fake audio element with a duration of ten seconds. `playTo` moves its position. */
class FakeAudio extends EventTarget {
  paused = true
  duration = 10
  currentTime = 0
  volume = 1
  load = () => undefined
  removeAttribute = () => undefined
  pause = () => {
    if (this.paused) return
    this.paused = true
    // Imitates the late `timeupdate` of a browser, which arrives after `pause()` has returned and
    // which the player must ignore.
    queueMicrotask(() => this.dispatchEvent(new Event('timeupdate')))
  }
  play = async () => void (this.paused = false)
  constructor() {
    super()
    sounds.push(this)
  }
  playTo(second: number): void {
    // On a paused element, this first finishes the loading. The player answers by calling
    // `play()`, which clears `paused` at once; otherwise it would ignore the `timeupdate` below.
    if (this.paused) this.dispatchEvent(new Event('loadedmetadata'))
    this.currentTime = second
    this.dispatchEvent(new Event('timeupdate'))
  }
}
let sounds: FakeAudio[]
let messages: Record<string, VoicePlaybackPatch>

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Audio', FakeAudio)
  sounds = []
  messages = {}
})
afterEach(() => vi.useRealTimers())

function newPlayer(): VoicePlayer {
  const player = new VoicePlayer()
  player.connect((id, patch) => void (messages[id] = { ...messages[id], ...patch }))
  player.mount()
  return player
}

test('a paused voice message continues from the same second', () => {
  const player = newPlayer()
  player.toggle('a', 'a.mp3', { shouldFade: false })
  sounds[0]!.playTo(3.6)
  // 3.6 of 10 seconds are 36 percent, and the time is rounded down to 3.
  expect(player.snapshot).toEqual({ messageId: 'a', progress: 36, currentTime: 3 })
  player.toggle('a', 'a.mp3', { shouldFade: false })
  expect([messages.a, player.snapshot.messageId]).toMatchObject([{ isPlaying: false, currentTime: 3 }, null])
  // The pause has removed the first track, so this tap creates a second element, which must jump
  // to `pausedTime` once its metadata is there.
  player.toggle('a', 'a.mp3', { shouldFade: false, pausedTime: 3 })
  sounds[1]!.dispatchEvent(new Event('loadedmetadata'))
  expect([sounds[1]!.currentTime, messages.a!.isPlaying]).toEqual([3, true])
})

test('a voice message that was paused when its page was left is not shown as playing afterwards', async () => {
  const player = newPlayer()
  player.toggle('a', 'a.mp3')
  sounds[0]!.playTo(1)
  player.pauseAll()
  // The async variant also lets microtasks run, and with them the late `timeupdate` of the pause.
  await vi.advanceTimersByTimeAsync(1000)
  expect([player.snapshot.messageId, messages.a!.isPlaying]).toEqual([null, false])
})

test('a second tap within 400 ms cancels the pause', () => {
  const player = newPlayer()
  player.toggle('a', 'a.mp3')
  sounds[0]!.playTo(1)
  player.toggle('a', 'a.mp3')
  vi.advanceTimersByTime(300)
  // The fade-out is under way but hasn't reached its end, where the track would be paused and
  // removed.
  expect(sounds[0]!.volume).toBeLessThan(0.5)
  player.toggle('a', 'a.mp3')
  vi.advanceTimersByTime(1000)
  expect([sounds[0]!.paused, sounds[0]!.volume]).toEqual([false, 1])
})

test('only one voice message plays: the previous one fades out when the next one starts', () => {
  const player = newPlayer()
  player.toggle('a', 'a.mp3')
  sounds[0]!.playTo(1)
  player.toggle('b', 'b.mp3')
  sounds[1]!.playTo(1)
  // The first track still reports its position while it fades out. This must not take the snapshot
  // away from 'b'.
  sounds[0]!.playTo(1.2)
  expect(player.snapshot.messageId).toBe('b')
  vi.advanceTimersByTime(400)
  expect([sounds[0]!.paused, sounds[1]!.paused, player.snapshot.messageId]).toEqual([true, false, 'b'])
  // If the next voice message is in another list, the previous one stops at once.
  newPlayer().toggle('c', 'c.mp3')
  expect([sounds[1]!.paused, messages.b!.isPlaying]).toEqual([true, false])
})

test('when the list of messages is closed, the mini player shows its sound as paused', () => {
  const player = new VoicePlayer()
  const close = player.mount()
  player.toggle('a', 'a.mp3', { isAudio: true, mediaInfo: { title: '海浪' } })
  sounds[0]!.playTo(1)
  expect(usePlayingItemStore.getState().isPlaying).toBe(true)
  close()
  expect(usePlayingItemStore.getState()).toMatchObject({ item: { messageId: 'a' }, isPlaying: false })
})

test('deleting a message stops its voice and clears the mini player', () => {
  const player = newPlayer()
  player.toggle('a', 'a.mp3', { isAudio: true, mediaInfo: { title: '海浪' } })
  sounds[0]!.playTo(1)
  // Forgetting another message must leave the sound and the mini player alone.
  player.forget('b')
  expect([sounds[0]!.paused, usePlayingItemStore.getState().item?.messageId]).toEqual([false, 'a'])
  player.forget('a')
  expect([sounds[0]!.paused, usePlayingItemStore.getState().item]).toEqual([true, null])
})

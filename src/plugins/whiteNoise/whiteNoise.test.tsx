/*
 * Tests the white noise from the store through the mixer to the audio engine, with the browser's
 * audio and network replaced by fakes. The fake `fetch` answers with a sound's id as the file
 * content, decoding turns it back into that id, and the fake nodes record under it which sounds
 * play and how loudly. The store is shared by all tests, so `beforeEach` restores the mix and the
 * playback flags. Saved mixes, `heard` and `fetched` carry over.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { closeMicrophone, openMicrophone } from '@/media/speechFocus'
import { usePluginStore } from '../core/usePluginStore'
import { useWhiteNoiseEngine } from './engine/whiteNoiseEngine'
import { WhiteNoiseMixer } from './mixer/WhiteNoiseMixer'
import { mixName, mixText, playingText, soundsOf } from './sounds/mixes'
import { startWhiteNoiseIfEnabled } from './startWhiteNoiseIfEnabled'
import { selectedSounds, useWhiteNoiseStore } from './useWhiteNoiseStore'

/**
 * Reads the state anew on each call, because a snapshot kept from before an action would still
 * show the old values.
 */
const store = () => useWhiteNoiseStore.getState()
const selected = () => selectedSounds(store().sounds).map(({ id }) => id)
const flags = () => [store().isPlaying, store().sessionActive]

/** A fake of the browser's audio: the sounds that are playing, with their volumes. */
const heard = new Map<string, number>()
/**
 * Not cleared between tests. The engine test expects it to be empty at first, so no earlier test
 * may load a sound.
 */
const fetched: string[] = []
let refuses = false
/** The id of a sound that fails to load. */
let missing = ''
let isElementPaused = true

class FakeContext {
  state = 'running'
  currentTime = 0
  destination = {}
  resume = async () => undefined
  suspend = async () => undefined
  createMediaStreamDestination = () => ({ stream: {} })
  /**
   * The bytes are the id that `fetch` returned, so the decoded "buffer" is simply the name of the
   * sound.
   */
  decodeAudioData = async (bytes: ArrayBuffer) => new TextDecoder().decode(bytes)
  createGain() {
    const node = {
      id: '',
      level: 0,
      gain: { value: 0, setTargetAtTime: (level: number) => node.set(level) },
      // Before a source is connected the node has no id, so the level is only remembered.
      // `connect` reports it later.
      set: (level: number) => {
        node.level = level
        if (node.id) heard.set(node.id, level)
      },
      connect: () => undefined,
      disconnect: () => undefined,
    }
    return node
  }
  createBufferSource() {
    const source = {
      buffer: '',
      connect: (node: { id: string; level: number }) => {
        node.id = source.buffer
        heard.set(source.buffer, node.level)
      },
      start: () => undefined,
      // Removing the entry keeps `heard` limited to sounds that are playing now.
      stop: () => void heard.delete(source.buffer),
    }
    return source
  }
}

beforeEach(() => {
  // The owner is part of the storage key, so this comes before the first change to the store,
  // which writes to storage.
  localStorage.setItem('userId', 'me')
  refuses = false
  vi.stubGlobal('AudioContext', FakeContext)
  vi.stubGlobal(
    'Audio',
    class {
      get paused() {
        return isElementPaused
      }
      pause() {
        isElementPaused = true
      }
      async play() {
        if (refuses) throw new DOMException('no tap', 'NotAllowedError')
        isElementPaused = false
      }
    },
  )
  vi.stubGlobal('fetch', async (url: string) => {
    // Takes the file name without its ending: a path ending in /rain/light-rain.mp3 gives
    // "light-rain".
    const id = /([a-z-]+)\.\w+$/.exec(url)![1]!
    fetched.push(id)
    return id === missing ? Response.error() : new Response(id)
  })
  // Applying a mix also starts playback, so `stop` must come second for both flags to begin as
  // false.
  store().applySoundMix({ 'light-rain': 0.6, thunder: 0.3 })
  store().stop()
})

test('a mix can be played and paused, and stops when its last sound is removed', () => {
  store().toggleSound('birds')
  expect([selected(), flags()]).toEqual([
    ['light-rain', 'thunder', 'birds'],
    [true, true],
  ])
  // A pause through `togglePlay` leaves the session active, unlike `stop`.
  store().togglePlay()
  expect(flags()).toEqual([false, true])
  store().togglePlay()
  // One sound is still selected after this loop, so playback goes on until that one is removed as
  // well.
  for (const id of ['birds', 'thunder']) store().toggleSound(id)
  expect(flags()).toEqual([true, true])
  store().toggleSound('light-rain')
  expect(flags()).toEqual([false, false])
  // The volume of an unselected sound can be changed too, and 1.4 is clamped to 1.
  store().setSoundVolume('birds', 1.4)
  expect(store().sounds.birds?.volume).toBe(1)
  // "dragons" is not in the catalogue. A mix is applied by walking through the catalogue, so
  // unknown ids drop out.
  store().applySoundMix({ birds: 0.5, dragons: 1 })
  expect([selected(), flags()]).toEqual([['birds'], [true, true]])
  store().shuffle()
  expect(selected()).toHaveLength(4)
})

test('when the plug-in is switched off, the sound stops and does not start together with a timer', () => {
  store().play()
  usePluginStore.setState({ userEnabled: { 'white-noise': false } })
  expect(flags()).toEqual([false, false])
  // The mix has sounds and the automatic start is still enabled, so only the hidden plug-in
  // prevents playback here.
  startWhiteNoiseIfEnabled()
  expect(flags()).toEqual([false, false])
  usePluginStore.setState({ userEnabled: {} })
  startWhiteNoiseIfEnabled()
  expect(flags()).toEqual([true, true])
})

test('sounds are listed in the order of the catalogue, and many sounds are counted', () => {
  const three = soundsOf({ birds: 1, thunder: 1, 'light-rain': 1 })
  const five = soundsOf({ birds: 1, thunder: 1, 'light-rain': 1, crickets: 1, waves: 1 })
  expect(playingText(three)).toBe('细雨 · 雷声 · 鸟鸣')
  // Without 海浪 four sounds are left. That is one more than the three that are named, so the total
  // of 4 is added.
  expect(playingText(five.slice(1))).toBe('细雨 · 雷声 · 鸟鸣 等 4 种')
  // The count is the total, not the remainder. A mix name has room for four sounds, so exactly
  // four get no ending.
  expect([mixText(five), mixName(five), mixName(five.slice(1))]).toEqual([
    '海浪、细雨、雷声等5个',
    '海浪+细雨+雷声+鸟鸣等',
    '细雨+雷声+鸟鸣+蟋蟀',
  ])
})

test('settings stored by an older release are restored, with playback stopped', async () => {
  // The user's own entry takes precedence over the old shared one, so it has to go before the old
  // one is read.
  localStorage.removeItem('velmorine-white-noise:me')
  const kept = (sounds: object, version: number) =>
    localStorage.setItem(
      'velmorine-white-noise',
      JSON.stringify({ state: { sounds, presets: [], isPlaying: true }, version }),
    )
  // Thunder is missing from the stored sounds and gets its default, which is selected. Light rain
  // is stored as unselected and stays so, which leaves thunder and birds. The stored `isPlaying`
  // is overridden, and the missing `enabled` becomes true.
  kept({ birds: { isSelected: true, volume: 0.2 }, 'light-rain': { isSelected: false, volume: 0.5 } }, 0)
  await useWhiteNoiseStore.persist.rehydrate()
  expect([selected(), flags(), store().enabled]).toEqual([['thunder', 'birds'], [false, false], true])
})

test('a custom mix can be saved and changed; it survives an expired session, only for its owner, but not a sign-out', async () => {
  render(<WhiteNoiseMixer />)
  fireEvent.click(screen.getByRole('button', { name: '创建白噪音' }))
  fireEvent.click(screen.getByRole('button', { name: '保存为组合' }))
  expect(store().presets[0]).toMatchObject({ name: '细雨+雷声', sounds: { 'light-rain': 0.6, thunder: 0.3 } })
  fireEvent.click(screen.getByRole('button', { name: '返回组合列表' }))
  fireEvent.click(screen.getByRole('button', { name: /^自定义/ }))
  fireEvent.click(screen.getByRole('button', { name: '编辑组合 细雨+雷声' }))
  fireEvent.click(screen.getByRole('button', { name: '移除 雷声' }))
  fireEvent.click(screen.getByRole('button', { name: '保存修改' }))
  expect(store().presets.map(({ name }) => name)).toEqual(['细雨'])
  // Stops playback but keeps the mixes. While a session is active, rehydrating would take over
  // only the presets.
  clearAtSessionEnd('traces')
  const ownAs = async (userId: string) => {
    localStorage.setItem('userId', userId)
    await useWhiteNoiseStore.persist.rehydrate()
    return store().presets.map(({ name }) => name)
  }
  // The other user gets an empty list, although the mixes of "me" were still in memory, because
  // stored data is merged over fresh defaults.
  expect([await ownAs('other'), await ownAs('me')]).toEqual([[], ['细雨']])
  clearAtSessionEnd('drafts')
  expect([await ownAs('me'), flags()]).toEqual([[], [false, false]])
})

test('a mix saved in another window appears here, and playback here continues', async () => {
  // The active session is what makes the store take only the mixes from the other window.
  store().play()
  const key = 'velmorine-white-noise:me'
  const elsewhere = { sounds: {}, presets: [{ id: 'a', name: '海浪', sounds: { waves: 0.5 } }] }
  const newValue = JSON.stringify({ state: elsewhere, version: 1 })
  localStorage.setItem(key, newValue)
  // Browsers send this event only to other windows, so a write from the test itself has to be
  // announced by hand.
  fireEvent(window, new StorageEvent('storage', { key, newValue }))
  // Any change writes the whole kept state. Had the other window's mix not been loaded before,
  // this write would erase it.
  store().setGlobalVolume(0.7)
  expect([selected(), flags()]).toEqual([
    ['light-rain', 'thunder'],
    [true, true],
  ])
  expect(JSON.parse(localStorage.getItem(key)!).state.presets).toEqual(elsewhere.presets)
})

const Engine = () => {
  useWhiteNoiseEngine()
  return null
}

test('the engine loads only chosen sounds, applies volumes at once, is silent during a recording, and shows a refused playback as paused', async () => {
  const settled = () => new Promise((resolve) => setTimeout(resolve, 20))
  render(<Engine />)
  // Mounting the engine alone must not load anything.
  expect(fetched).toEqual([])
  store().play()
  await settled()
  // What is heard is the sound's volume times the global one, 0.7 here.
  expect(Object.fromEntries(heard)).toEqual({ 'light-rain': 0.6 * 0.7, thunder: 0.3 * 0.7 })
  store().setGlobalVolume(0.5)
  store().setSoundVolume('thunder', 1)
  // There is no wait before this check, so both changes must take effect synchronously: 0.6 * 0.5
  // and 1 * 0.5.
  expect(Object.fromEntries(heard)).toEqual({ 'light-rain': 0.3, thunder: 0.5 })
  // Off and on again: thunder is heard once more, but `fetched` shows no second download.
  store().toggleSound('thunder')
  store().toggleSound('thunder')
  await settled()
  expect([[...heard.keys()], fetched]).toEqual([
    ['light-rain', 'thunder'],
    ['light-rain', 'thunder'],
  ])
  openMicrophone(store)
  // The recording silences the output without touching the flags, so playback can resume when the
  // microphone closes.
  expect([isElementPaused, flags()]).toEqual([true, [true, true]])
  closeMicrophone(store)
  await settled()
  expect(isElementPaused).toBe(false)
  store().togglePlay()
  expect(isElementPaused).toBe(true)
  refuses = true
  store().togglePlay()
  await settled()
  // A refused start ends as paused with the session still active, so the user can try again.
  expect(flags()).toEqual([false, true])
  store().stop()
  expect(heard.size).toBe(0)
})

test('a sound that failed to load offline joins the others when the connection is back', async () => {
  const settled = () => new Promise((resolve) => setTimeout(resolve, 20))
  render(<Engine />)
  missing = 'waves'
  store().applySoundMix({ campfire: 0.6, waves: 0.4 })
  await settled()
  expect([...heard.keys()]).toEqual(['campfire'])
  // The file must be available again before the connection returns, because that is what triggers
  // the new attempt.
  missing = ''
  networkStatusMonitor.holdOffline(true)
  networkStatusMonitor.holdOffline(false)
  await settled()
  expect([...heard.keys()]).toEqual(['campfire', 'waves'])
})

import { create } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { clamp } from '@/core/clamp'
import { endsWithSession, onSessionEnd } from '@/core/session/sessionEnd'
import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { getDataOwner } from '@/localdata/currentUser'
import { usePluginStore } from '../core/usePluginStore'
import { WHITE_NOISE_SOUND_LIST, type WhiteNoiseSound } from './sounds/catalogue'
import type { WhiteNoiseMix, WhiteNoisePreset } from './sounds/mixes'

export const WHITE_NOISE_ROUTE = '/p/white-noise'
const STORAGE_KEY = 'velmorine-white-noise'

/**
 * The storage key of a user's data. The data is kept when a session expires, because custom mixes are stored nowhere
 * else.
 */
const keyOf = (userId = getDataOwner()) => `${STORAGE_KEY}:${userId}`

const ownStorage = createJSONStorage<unknown>(() => ({
  // Older releases stored the data without the user's id. That entry is deleted at the end of the session, so the next
  // user never gets it.
  getItem: (name) => keyValueStore.read(keyOf()) ?? keyValueStore.read(name),
  setItem: (_name, text) => void keyValueStore.write(keyOf(), text),
  removeItem: () => keyValueStore.remove(keyOf()),
}))

export const forgetWhiteNoise = (userId: string): void => keyValueStore.remove(keyOf(userId))

interface SoundState {
  isSelected: boolean
  /** From 0 to 1. */
  volume: number
}
type Sounds = Readonly<Record<string, SoundState>>

interface Kept {
  sounds: Sounds
  globalVolume: number
  /** The user's own mixes, newest first. */
  presets: readonly WhiteNoisePreset[]
  /** Whether white noise starts together with the focus timer and exercises. */
  enabled: boolean
}

interface WhiteNoiseState extends Kept {
  isPlaying: boolean
  /** True while playing, or paused by `togglePlay`. False after `pause` and `stop`. */
  sessionActive: boolean

  toggleSound: (id: string) => void
  setSoundVolume: (id: string, volume: number) => void
  setGlobalVolume: (volume: number) => void
  togglePlay: () => void
  play: () => void
  /** Also sets `sessionActive` to false, like `stop`. */
  pause: () => void
  stop: () => void
  setEnabled: (enabled: boolean) => void
  unselectAll: () => void
  shuffle: () => void
  applySoundMix: (mix: WhiteNoiseMix) => void
  applyPreset: (id: string) => void
  savePreset: (name: string) => void
  updatePreset: (id: string, name: string) => void
  deletePreset: (id: string) => void
}

const PLAYING = { isPlaying: true, sessionActive: true }
const ENDED = { isPlaying: false, sessionActive: false }
const DEFAULT_MIX: WhiteNoiseMix = { 'light-rain': 0.6, thunder: 0.3 }

const withMix = (mix: WhiteNoiseMix): Sounds =>
  Object.fromEntries(WHITE_NOISE_SOUND_LIST.map(({ id }) => [id, { isSelected: id in mix, volume: mix[id] ?? 0.5 }]))

const selectedMix = (sounds: Sounds): WhiteNoiseMix =>
  Object.fromEntries(
    WHITE_NOISE_SOUND_LIST.flatMap(({ id }) => (sounds[id]?.isSelected ? [[id, sounds[id].volume]] : [])),
  )

const FRESH: Kept = { sounds: withMix(DEFAULT_MIX), globalVolume: 0.7, presets: [], enabled: true }

export const selectedSounds = (sounds: Sounds): WhiteNoiseSound[] =>
  WHITE_NOISE_SOUND_LIST.filter(({ id }) => sounds[id]?.isSelected)
export const hasSelection = (sounds: Sounds): boolean => selectedSounds(sounds).length > 0

function randomMix(): WhiteNoiseMix {
  const left = WHITE_NOISE_SOUND_LIST.map(({ id }) => id)
  const picked = Array.from({ length: 4 }, () => left.splice(Math.floor(Math.random() * left.length), 1)[0]!)
  return Object.fromEntries(picked.map((id) => [id, Math.round(20 + Math.random() * 80) / 100]))
}

/** The current mix and the user's own mixes. Playback never starts by itself when the app opens. */
export const useWhiteNoiseStore = create<WhiteNoiseState>()(
  persist(
    (set, get) => {
      const change = (id: string, changes: Partial<SoundState>): Sounds => {
        const { sounds } = get()
        return sounds[id] ? { ...sounds, [id]: { ...sounds[id], ...changes } } : sounds
      }
      /** The current mix as a preset. Null if it has no name or no sounds. */
      const readPreset = (name: string): Omit<WhiteNoisePreset, 'id'> | null => {
        const { sounds } = get()
        return name.trim() && hasSelection(sounds) ? { name: name.trim(), sounds: selectedMix(sounds) } : null
      }
      return {
        ...FRESH,
        ...ENDED,

        toggleSound: (id) => {
          const isSelected = !get().sounds[id]?.isSelected
          const sounds = change(id, { isSelected })
          set({ sounds, ...(isSelected ? PLAYING : !hasSelection(sounds) && ENDED) })
        },
        setSoundVolume: (id, volume) => set({ sounds: change(id, { volume: clamp(volume, 0, 1) }) }),
        setGlobalVolume: (volume) => set({ globalVolume: clamp(volume, 0, 1) }),
        togglePlay: () => set(get().isPlaying ? { isPlaying: false } : PLAYING),
        play: () => set(PLAYING),
        pause: () => set(ENDED),
        stop: () => set(ENDED),
        setEnabled: (enabled) => set(enabled ? { enabled } : { enabled, ...ENDED }),
        unselectAll: () => set({ sounds: withMix({}), ...ENDED }),
        shuffle: () => get().applySoundMix(randomMix()),
        applySoundMix: (mix) => set({ sounds: withMix(mix), ...PLAYING }),
        applyPreset: (id) => {
          const preset = get().presets.find((each) => each.id === id)
          if (preset) get().applySoundMix(preset.sounds)
        },
        savePreset: (name) => {
          const preset = readPreset(name)
          if (preset) set({ presets: [{ id: generateUuid(), ...preset }, ...get().presets] })
        },
        updatePreset: (id, name) => {
          const preset = readPreset(name)
          if (preset) set({ presets: get().presets.map((each) => (each.id === id ? { id, ...preset } : each)) })
        },
        deletePreset: (id) => set({ presets: get().presets.filter((each) => each.id !== id) }),
      }
    },
    {
      name: STORAGE_KEY,
      version: 1,
      storage: ownStorage,
      partialize: ({ sounds, globalVolume, presets, enabled }): Kept => ({ sounds, globalVolume, presets, enabled }),
      migrate: (stored) => {
        const { sounds, ...others } = (stored ?? {}) as Partial<Kept>
        return sounds && hasSelection(sounds) ? { sounds, ...others } : others
      },
      merge: (stored, current) => {
        const kept = { ...FRESH, ...(stored as Partial<Kept>) }
        // Another window has saved something. Only its mixes are taken over, so that playback here continues unchanged.
        if (current.sessionActive) return { ...current, presets: kept.presets }
        // Sounds that are new in this release are not in the stored data, so they get their defaults.
        return { ...current, ...kept, ...ENDED, sounds: { ...FRESH.sounds, ...kept.sounds } }
      },
    },
  ),
)
endsWithSession(useWhiteNoiseStore, 'drafts')
onSessionEnd('traces', () => useWhiteNoiseStore.getState().stop())

// Stops playback when the plug-in is switched off, here or on another device.
usePluginStore.subscribe(({ isVisible }) => {
  const { sessionActive, stop } = useWhiteNoiseStore.getState()
  if (sessionActive && !isVisible('white-noise')) stop()
})

// Loads what another window has saved. Otherwise the next write from this window would overwrite it.
window.addEventListener('storage', ({ key, newValue }) => {
  if (key === keyOf() && newValue) void useWhiteNoiseStore.persist.rehydrate()
})

import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { isNativeApp } from '@/core/platform/platform'
import { getCachedMediaUrl, revokeMediaUrls, warmMediaCache } from '@/localdata/files/mediaWarmup'
import { beginSound, registerSound, type Sound } from '../speechFocus'
import { AudioDeck } from './AudioDeck'
import { onAudioRouteChange, rerouteAudioElement } from './audioRoute'
import { onMediaCommand, setBackgroundPlaybackActive, updateNowPlaying } from './backgroundPlayback'

export interface AudioTrack {
  /** Two entries with the same id are the same track. */
  id: string
  /** Empty if `resolveUrl` has to create it. */
  url: string
  /** Decrypts a private recording and returns its URL. The player never revokes it. */
  resolveUrl?: () => Promise<string>
  filename: string
  title?: string
  artist?: string
  /** Seconds. */
  duration?: number
  /** Bytes. */
  size?: number
  /** Start position in seconds, for a sound that was partly played elsewhere. */
  startAt?: number
  /** Whether the track repeats in every play mode, as rain and other sounds for falling asleep do. */
  loops?: boolean
}

export const PLAY_MODES = ['sequence', 'loop', 'shuffle'] as const
export type PlayMode = (typeof PLAY_MODES)[number]
export const PLAYBACK_RATES = [0.5, 1, 1.25, 1.5, 2] as const

const OWNER = 'audio-player'
const NOW_PLAYING_EVERY_MS = 1_000

interface AudioPlayerState {
  /** Whether the player is meant to play. Stays true during a fade-out or an interruption by the phone. */
  isPlaying: boolean
  currentTime: number
  duration: number
  loading: boolean
  /** The track could not be loaded, for example offline. The next play tries again. */
  hasFailed: boolean
  loopEnabled: boolean
  playMode: PlayMode
  playbackRate: number
  current: AudioTrack | null
  playlist: readonly AudioTrack[]
  /** -1 when the track is not in the list. */
  playlistIndex: number
  /** The page that shows the current track. */
  playerRoute: string | null
  /** Hides the floating player while the sound is paused, because the user has left the player page. */
  floatingSuppressed: boolean
}

interface AudioPlayerStore extends AudioPlayerState {
  /**
   * Call this during the user's tap if the track has to be requested from the server first. Otherwise some browsers
   * refuse to play it.
   */
  unlock: () => void
  loadSource: (track: AudioTrack, playlist: readonly AudioTrack[], index: number, autoPlay: boolean) => void
  playAtIndex: (index: number) => void
  playNext: () => void
  playPrev: () => void
  toggle: () => void
  seek: (seconds: number) => void
  cyclePlayMode: () => void
  setLoop: (enabled: boolean) => void
  cycleSpeed: () => void
  suspendForRecording: () => void
  resumeFromRecording: () => void
  stop: () => void
  /** Removes tracks that were deleted or became private. Stops if one of them is playing. */
  remove: (isGone: (track: AudioTrack) => boolean) => void
  /** Shows the new name of a renamed file. */
  rename: (file: Pick<AudioTrack, 'id' | 'filename' | 'title'>) => void
  setPlayerRoute: (route: string | null) => void
  setFloatingSuppressed: (suppressed: boolean) => void
}

/** How often the player resumes after a pause by the phone. After more pauses it stays paused. */
const REPLAYS = { most: 3, withinMs: 10_000 }

const EMPTY = {
  isPlaying: false,
  currentTime: 0,
  duration: 0,
  loading: false,
  hasFailed: false,
  current: null,
  playlist: [],
  playlistIndex: -1,
  floatingSuppressed: false,
}

const after = <Value>(list: readonly Value[], value: Value): Value => list[(list.indexOf(value) + 1) % list.length]!

/** Requests a new URL for one of the user's files. */
async function findUrl(id: string): Promise<string | undefined> {
  try {
    const { audioFilesApi } = await import('./audioFilesApi')
    return (await audioFilesApi.getAudioById(id)).url
  } catch {
    return undefined
  }
}

/** Whether the sound is fading out, and so about to pause. `isPlaying` is still true then. */
export let isFadingOut = (): boolean => false

/** The app's only audio player. Its state is lost when the app closes. */
export const useAudioPlayerStore = create<AudioPlayerStore>()((set, get) => {
  /** The number of the newest load. Results of an earlier load, or from before a stop, are ignored. */
  let newestLoad = 0
  let isSuspended = false
  let wasPlaying = false
  let lastPush = 0
  let replays: number[] = []
  /**
   * The id of a track whose URL was renewed after a failure, until the track has loaded. If it fails again before that,
   * the player gives up.
   */
  let renewedId: string | undefined

  const pushNowPlaying = () => {
    const { isPlaying, currentTime, duration, current } = get()
    if (isPlaying && currentTime > 0 && Date.now() - lastPush < NOW_PLAYING_EVERY_MS) return
    lastPush = Date.now()
    // The lock screen shows this information, so the name of a private recording is left out.
    const { title, filename, artist } = (!current?.resolveUrl && current) || {}
    void updateNowPlaying({
      playing: isPlaying,
      title: title || filename || '音频',
      artist,
      position: Math.floor(currentTime),
      duration: duration > 0 ? Math.floor(duration) : current?.duration,
      route: '/audio-player',
    })
  }
  /** Call after every change of `current` or `isPlaying`. */
  const synchronise = () => {
    const { isPlaying, floatingSuppressed, current } = get()
    if (isPlaying && floatingSuppressed) set({ floatingSuppressed: false })
    void setBackgroundPlaybackActive(current !== null, OWNER)
    lastPush = 0
    pushNowPlaying()
  }
  const settle = (changes: Partial<AudioPlayerState>) => {
    set(changes)
    synchronise()
  }
  const play = () => {
    if (!beginSound(sound)) {
      // A microphone is open. `resumeFromRecording` starts the track when it closes.
      isSuspended = true
      wasPlaying = true
      deck.pauseNow()
      return
    }
    settle({ isPlaying: true, hasFailed: false })
    deck.play()
  }

  const pause = () => {
    deck.pauseNow()
    settle({ isPlaying: false })
  }
  const sound: Sound = {
    role: 'background',
    pause: () => get().isPlaying && pause(),
    suspend: () => get().suspendForRecording(),
    resume: () => get().resumeFromRecording(),
  }
  registerSound(sound)

  const deck = new AudioDeck({
    onProgress: (currentTime, duration) => {
      if (duration > 0) set({ currentTime, duration })
      pushNowPlaying()
    },
    onLength: (duration) => {
      if (duration > 0) set({ duration, loading: false })
      renewedId = undefined
      pushNowPlaying()
    },
    onEnded: () => {
      const { playMode, playlist, playlistIndex } = get()
      if (playMode === 'loop') return
      if (playMode === 'shuffle' && playlist.length > 1 && playlistIndex >= 0) {
        const step = 1 + Math.floor(Math.random() * (playlist.length - 1))
        get().playAtIndex((playlistIndex + step) % playlist.length)
      } else if (playlistIndex + 1 < playlist.length) get().playAtIndex(playlistIndex + 1)
      else {
        deck.seek(0)
        settle({ isPlaying: false, currentTime: 0, loading: false })
      }
    },
    onFailure: () => void renew(),
    onRefusal: () => settle({ isPlaying: false }),
    onPause: () => {
      const { current, isPlaying } = get()
      if (!current || !isPlaying || isSuspended || deck.isFadingOut || !deck.isPaused || !deck.canContinue) return
      const now = Date.now()
      replays = [...replays.filter((time) => now - time < REPLAYS.withinMs), now]
      // A phone may interrupt the sound, so the player resumes. In a browser it was the user who paused, with a media
      // key or by taking off the headphones.
      if (!isNativeApp() || replays.length > REPLAYS.most) settle({ isPlaying: false })
      else deck.play()
    },
    onPlay: () => {
      if (get().current && !get().isPlaying && !deck.isPaused) play()
    },
  })
  /** Signed URLs expire, so after a failure the file's URL is renewed, once. */
  const renew = async () => {
    const { current } = get()
    if (!current) return
    const load = newestLoad
    const isNew = renewedId !== current.id && !current.resolveUrl && current.url.startsWith('http')
    renewedId = isNew ? current.id : undefined
    const url = isNew ? await findUrl(current.id) : undefined
    if (load !== newestLoad) return
    const { playlist, playlistIndex, isPlaying, loadSource } = get()
    if (url) loadSource({ ...current, url }, playlist, playlistIndex, isPlaying)
    else settle({ isPlaying: false, loading: false, hasFailed: true })
  }
  isFadingOut = () => deck.isFadingOut
  onMediaCommand((command) => {
    const { current, isPlaying, toggle, playNext, playPrev } = get()
    if (!current) return
    if (command === 'next') playNext()
    else if (command === 'prev') playPrev()
    else if (isPlaying === (command === 'pause')) toggle()
  })
  onAudioRouteChange(() => {
    if (deck.playing) void rerouteAudioElement(deck.playing)
  })

  const start = (
    track: AudioTrack,
    playlist: readonly AudioTrack[],
    playlistIndex: number,
    autoPlay: boolean,
    url: string,
    isOwnCopy: boolean,
  ) => {
    const { current, playMode, playbackRate, currentTime } = get()
    const isSame = current?.id === track.id
    const from = isSame ? currentTime : (track.startAt ?? 0)
    if (isSame && deck.hasSource) {
      if (isOwnCopy) revokeMediaUrls([url])
      set({ current: track, playlist, playlistIndex, loading: false })
      if (autoPlay && deck.isPaused) play()
      return
    }
    // Loading a new track pauses the old one. If `isPlaying` were still true, the player would take this for an
    // interruption by the phone, and resume.
    set({ isPlaying: false })
    deck.load(url, isOwnCopy, { loops: playMode === 'loop' || !!track.loops, rate: playbackRate })
    settle({
      ...EMPTY,
      current: track,
      playlist,
      playlistIndex,
      loading: true,
      playerRoute: null,
      duration: track.duration && track.duration > 0 ? track.duration : 0,
      currentTime: from,
    })
    if (from) deck.seek(from)
    if (autoPlay) play()
  }

  const step = (by: 1 | -1) => {
    const { playlist, playlistIndex } = get()
    if (playlist.length > 1 && playlistIndex >= 0)
      get().playAtIndex((playlistIndex + by + playlist.length) % playlist.length)
  }
  const setMode = (playMode: PlayMode) => {
    deck.set({ loops: playMode === 'loop' || !!get().current?.loops })
    set({ playMode, loopEnabled: playMode === 'loop' })
  }

  return {
    ...EMPTY,
    loopEnabled: false,
    playMode: 'sequence',
    playbackRate: 1,
    playerRoute: null,

    unlock: () => deck.unlock(),
    loadSource: (track, playlist, index, autoPlay) => {
      const load = (newestLoad += 1)
      if (autoPlay) deck.unlock()
      const isNewest = () => load === newestLoad
      if (!track.url && track.resolveUrl) {
        set({ loading: true })
        track.resolveUrl().then(
          (url) => isNewest() && start({ ...track, url }, playlist, index, autoPlay, url, false),
          (failure: unknown) => {
            appLogger.error('[AudioPlayer] 解密隐私音频失败', { fileId: track.id, error: String(failure) })
            // The new track can't be played, but the previous one may still be playing.
            if (isNewest()) settle({ loading: false, isPlaying: !deck.isPaused })
          },
        )
      } else if (!track.url.startsWith('http')) start(track, playlist, index, autoPlay, track.url, false)
      else {
        if (track.id !== get().current?.id) set({ loading: true })
        void getCachedMediaUrl(track.url)
          .catch(() => null)
          .then((copy) => {
            if (isNewest()) {
              start(track, playlist, index, autoPlay, copy ?? track.url, copy !== null)
              if (!track.resolveUrl) void warmMediaCache(track.url, 'audio')
            } else if (copy) revokeMediaUrls([copy])
          })
      }
    },
    playAtIndex: (index) => {
      const { playlist, current } = get()
      const track = playlist[index]
      if (!track) return
      if (track.id !== current?.id || !deck.hasSource) get().loadSource(track, playlist, index, true)
      else if (deck.isPaused) play()
    },
    playNext: () => step(1),
    playPrev: () => step(-1),
    toggle: () => {
      const { current, isPlaying } = get()
      if (!current?.url) return
      if (isPlaying && !deck.isFadingOut) deck.fadeOut(() => settle({ isPlaying: false }))
      else play()
    },
    seek: (seconds) => {
      const { duration } = get()
      if (duration > 0) deck.seek(Math.min(Math.max(seconds, 0), duration))
      set({ currentTime: seconds })
      pushNowPlaying()
    },
    cyclePlayMode: () => {
      const mode = after(PLAY_MODES, get().playMode)
      setMode(mode)
      appLogger.info('[AudioPlayerStore] 播放模式', { mode })
    },
    setLoop: (enabled) => {
      setMode(enabled ? 'loop' : 'sequence')
      appLogger.info('[AudioPlayerStore] 循环播放', { enabled })
    },
    cycleSpeed: () => {
      const speed = after<number>(PLAYBACK_RATES, get().playbackRate)
      deck.set({ rate: speed })
      set({ playbackRate: speed })
      appLogger.info('[AudioPlayerStore] 播放倍速', { speed })
    },
    suspendForRecording: () => {
      if (isSuspended) return
      isSuspended = true
      wasPlaying = get().isPlaying
      if (wasPlaying) pause()
    },
    resumeFromRecording: () => {
      if (!isSuspended) return
      isSuspended = false
      const { current, isPlaying } = get()
      if (wasPlaying && current?.url && !isPlaying) play()
      wasPlaying = false
    },
    stop: () => {
      newestLoad += 1
      isSuspended = false
      wasPlaying = false
      set({ isPlaying: false })
      deck.release()
      settle(EMPTY)
    },
    remove: (isGone) => {
      const { current, playlist, stop } = get()
      if (current && isGone(current)) return stop()
      const left = playlist.filter((track) => !isGone(track))
      if (left.length < playlist.length)
        set({ playlist: left, playlistIndex: left.findIndex(({ id }) => id === current?.id) })
    },
    rename: ({ id, filename, title }) => {
      const renamed = (track: AudioTrack): AudioTrack =>
        track.id === id ? { ...track, filename, title: title || undefined } : track
      const { current, playlist } = get()
      set({ current: current && renamed(current), playlist: playlist.map(renamed) })
      if (current?.id === id) synchronise()
    },
    setPlayerRoute: (playerRoute) => set({ playerRoute }),
    setFloatingSuppressed: (floatingSuppressed) => set({ floatingSuppressed }),
  }
})

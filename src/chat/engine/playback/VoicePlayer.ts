import { appLogger } from '@/core/log/appLogger'
import { setBackgroundPlaybackActive, updateNowPlaying } from '@/media/audio/backgroundPlayback'
import { fadeInAudio, fadeOutAudio } from '@/media/audio/fadeAudio'
import { playerAddress } from '@/media/audio/playerAddress'
import { beginSound, registerSound } from '@/media/speechFocus'
import { usePlayingItemStore, type PlayingItem } from './playingItem'

export interface VoicePlaybackPatch {
  isPlaying?: boolean
  /** 0 to 100. */
  playbackProgress?: number
  /** Whole seconds. */
  currentTime?: number
}

export interface MediaInfo {
  title?: string
  artist?: string
  duration?: number
}

export interface PlayOptions {
  /** Start position in seconds. */
  pausedTime?: number
  /** True for audio files, which keep playing in the background. False for voice messages, which don't. */
  isAudio?: boolean
  shouldFade?: boolean
  mediaInfo?: MediaInfo
}

interface Track {
  element: HTMLAudioElement
  isAudio: boolean
  info?: MediaInfo
  fade?: { kind: 'in' | 'out'; cancel: () => void }
  /** The track was paused. If the audio is still loading, it must not start once it is ready. */
  wasPaused?: boolean
}

export interface PlaybackSnapshot {
  /** Null if nothing is playing. */
  messageId: string | null
  progress?: number
  currentTime?: number
}

const NOW_PLAYING_SPACING_MS = 1_000
const STOPPED: VoicePlaybackPatch = { isPlaying: false, playbackProgress: 0, currentTime: 0 }

let playerCount = 0

/** Plays the voice messages and audio of one list, one at a time. */
export class VoicePlayer {
  readonly id = ++playerCount
  snapshot: PlaybackSnapshot = { messageId: null }
  private readonly tracks = new Map<string, Track>()
  private readonly sound = { pause: () => this.pauseAll() }
  /** Id of the message that the phone's media notification shows. */
  private nowPlayingId: string | null = null
  private lastPush = 0
  private report: (messageId: string, patch: VoicePlaybackPatch) => void = () => undefined

  connect(report: (messageId: string, patch: VoicePlaybackPatch) => void): void {
    this.report = report
  }

  mount(): () => void {
    const leave = registerSound(this.sound)
    return () => {
      leave()
      // The list is closed. The mini player stays, and must show that its sound was paused.
      if ([...this.tracks.values()].some(({ element }) => !element.paused))
        usePlayingItemStore.getState().setPlaying(false)
      this.tracks.forEach((track) => unload(track))
      this.tracks.clear()
      this.syncBackground()
    }
  }

  positionOf = (messageId: string): number | undefined => this.tracks.get(messageId)?.element.currentTime

  toggle(messageId: string, url: string | undefined, options: PlayOptions = {}): void {
    if (!url) return
    const { isAudio = false, shouldFade = true, mediaInfo } = options
    const held = this.tracks.get(messageId)
    if (held && !held.element.paused) {
      this.pauseTrack(messageId, held, shouldFade)
      return
    }
    if (!beginSound(this.sound)) return
    if (isAudio && mediaInfo) usePlayingItemStore.getState().register({ messageId, url, ...mediaInfo }, false)
    if (held) this.drop(messageId)
    this.fadeOutOthers()
    this.start(messageId, url, { ...options, isAudio, shouldFade })
  }

  stopAll(): void {
    this.tracks.forEach((track, messageId) => {
      unload(track)
      this.publish(messageId, STOPPED)
    })
    this.tracks.clear()
    this.syncBackground()
    usePlayingItemStore.getState().setPlaying(false)
  }

  pauseAll(which: (track: Track) => boolean = () => true): void {
    let hasPaused = false
    this.tracks.forEach((track, messageId) => {
      if (!which(track)) return
      track.wasPaused = true
      if (track.element.paused) return
      hasPaused = true
      track.fade?.cancel()
      track.element.pause()
      this.publish(messageId, { isPlaying: false })
    })
    this.syncBackground()
    if (hasPaused) usePlayingItemStore.getState().setPlaying(false)
  }

  /** Pauses voice messages when the page is hidden. Audio files keep playing. */
  pauseVoices = (): void => this.pauseAll(({ isAudio }) => !isAudio)

  seek(messageId: string, seconds: number): void {
    const track = this.tracks.get(messageId)
    if (track) track.element.currentTime = seconds
  }

  stop({ messageId }: PlayingItem): void {
    this.drop(messageId)
    usePlayingItemStore.getState().clear()
    this.publish(messageId, STOPPED)
  }

  /** Stops the voice of a deleted message, because the user has no button left to stop it. */
  forget(messageId: string): void {
    const { item, clear } = usePlayingItemStore.getState()
    if (item?.messageId === messageId) clear()
    this.drop(messageId)
    this.publish(messageId, STOPPED)
  }

  private start(
    messageId: string,
    url: string,
    { pausedTime = 0, isAudio = false, shouldFade, mediaInfo }: PlayOptions,
  ): void {
    const element = new Audio(url)
    const track: Track = { element, isAudio, info: mediaInfo }
    this.tracks.set(messageId, track)
    let hasStarted = false
    const isHeld = () => this.tracks.get(messageId) === track
    const begin = () => {
      if (hasStarted) return
      hasStarted = true
      this.publish(messageId, { isPlaying: true })
      if (shouldFade) track.fade = { kind: 'in', cancel: fadeInAudio(element) }
      this.syncBackground()
      this.pushNowPlaying(messageId, track, true)
      usePlayingItemStore.getState().setPlaying(true)
    }
    element.addEventListener('loadedmetadata', () => {
      // Don't start the track if it was removed or paused while it was loading.
      if (!isHeld() || track.wasPaused) return
      if (pausedTime > 0) element.currentTime = pausedTime
      element.play().catch((failure: unknown) => isHeld() && this.fail(messageId, failure))
      begin()
    })
    element.addEventListener('timeupdate', () => {
      // The browser sends one more `timeupdate` after a pause. It must not mark the track as playing.
      if (!isHeld() || element.paused) return
      begin()
      const { duration, currentTime } = element
      if (duration > 0)
        this.publish(messageId, {
          playbackProgress: (currentTime / duration) * 100,
          currentTime: Math.floor(currentTime),
        })
      this.pushNowPlaying(messageId, track, true)
    })
    element.addEventListener('ended', () => {
      if (!isHeld()) return
      this.drop(messageId)
      this.publish(messageId, STOPPED)
      usePlayingItemStore.getState().clear()
    })
    element.addEventListener('error', () => isHeld() && this.fail(messageId, element.error?.message))
    element.load()
  }

  private fail(messageId: string, failure: unknown): void {
    appLogger.warn('[VoicePlayback] HTML5 play failed', { messageId, error: String(failure) })
    this.drop(messageId)
    usePlayingItemStore.getState().clear()
    this.publish(messageId, STOPPED)
  }

  private pauseTrack(messageId: string, track: Track, shouldFade: boolean): void {
    const { element, fade } = track
    const position = element.currentTime
    if (!shouldFade) {
      this.pauseAt(messageId, track, position)
      return
    }
    fade?.cancel()
    // A second tap during the fade-out cancels the pause.
    track.fade =
      fade?.kind === 'out'
        ? { kind: 'in', cancel: fadeInAudio(element) }
        : { kind: 'out', cancel: fadeOutAudio(element, () => this.pauseAt(messageId, track, position)) }
  }

  /** Removes the track and reports its position, from which the next tap continues. */
  private pauseAt(messageId: string, track: Track, position: number): void {
    if (this.tracks.get(messageId) !== track) return
    const { duration } = track.element
    unload(track)
    this.tracks.delete(messageId)
    this.syncBackground()
    this.pushNowPlaying(messageId, track, false)
    usePlayingItemStore.getState().setPlaying(false)
    const where = duration > 0 && position > 0
    this.publish(messageId, {
      isPlaying: false,
      ...(where && { currentTime: Math.floor(position), playbackProgress: (position / duration) * 100 }),
    })
  }

  private fadeOutOthers(): void {
    this.tracks.forEach((track, messageId) => {
      if (track.element.paused) return
      track.fade?.cancel()
      const done = () => {
        track.element.pause()
        this.publish(messageId, { isPlaying: false })
      }
      track.fade = { kind: 'out', cancel: fadeOutAudio(track.element, done) }
    })
  }

  private drop(messageId: string): void {
    const track = this.tracks.get(messageId)
    if (!track) return
    unload(track)
    this.tracks.delete(messageId)
    this.syncBackground()
    this.pushNowPlaying(messageId, track, false)
  }

  private publish(messageId: string, patch: VoicePlaybackPatch): void {
    this.updateSnapshot(messageId, patch)
    this.report(messageId, patch)
  }

  /** Updates the snapshot of the playing track. A track that fades out because another one has started is ignored. */
  private updateSnapshot(messageId: string, { isPlaying, playbackProgress, currentTime }: VoicePlaybackPatch): void {
    const isSame = this.snapshot.messageId === messageId
    if (isPlaying === false) {
      if (isSame) this.snapshot = { messageId: null }
    } else if (isSame || this.tracks.get(messageId)?.fade?.kind !== 'out')
      this.snapshot = {
        messageId,
        progress: playbackProgress ?? (isSame ? this.snapshot.progress : undefined),
        currentTime: currentTime ?? (isSame ? this.snapshot.currentTime : undefined),
      }
  }

  private syncBackground(): void {
    const isNeeded = [...this.tracks.values()].some(({ isAudio, element }) => isAudio && !element.paused)
    void setBackgroundPlaybackActive(isNeeded, `chat-voice:${this.id}`)
  }

  private pushNowPlaying(messageId: string, { element, info }: Track, playing: boolean): void {
    if (playing) {
      this.nowPlayingId = messageId
    } else if (this.nowPlayingId !== messageId) return
    if (!info) return
    const { currentTime } = element
    const now = Date.now()
    if (playing && currentTime > 0 && now - this.lastPush < NOW_PLAYING_SPACING_MS) return
    this.lastPush = now
    const duration = info.duration || (element.duration > 0 ? element.duration : 0)
    void updateNowPlaying({
      playing,
      title: info.title ?? '',
      artist: info.artist,
      position: Math.floor(currentTime),
      duration: Math.floor(duration),
      route: playerAddress(messageId),
    })
  }
}

/** Stops an audio element and removes its source. Otherwise it would go on loading and start to play later. */
function unload({ element, fade }: Track): void {
  fade?.cancel()
  element.pause()
  element.removeAttribute('src')
  element.load()
}

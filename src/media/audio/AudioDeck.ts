import { appLogger } from '@/core/log/appLogger'
import { isAbortLikeError } from '@/core/log/networkFailures'
import { withCorsParam } from '@/core/platform/corsMedia'
import { revokeMediaUrls } from '@/localdata/files/mediaWarmup'
import { playMedia } from '../playMedia'
import { fadeInAudio, fadeOutAudio } from './fadeAudio'

export interface AudioDeckEvents {
  onProgress: (position: number, duration: number) => void
  onLength: (duration: number) => void
  onEnded: () => void
  onFailure: () => void
  /** Called whenever playback is paused, also by the phone or a media key. */
  onPause: () => void
  /** Called whenever playback starts, also by a media key. */
  onPlay: () => void
  /** Called when the browser or the phone refuses to play. */
  onRefusal: () => void
}

/** The URL for the log, without its signature. */
const unsigned = (url: string): string => url.split('?')[0]!

/** The player's only audio element, created when it is first needed, with the volume fade that runs on it. */
export class AudioDeck {
  private element: HTMLAudioElement | null = null
  private source: { url: string; isOwnCopy: boolean; plainUrl?: string } | null = null
  private fade: { isOut: boolean; cancel: () => void } | null = null

  constructor(private readonly events: AudioDeckEvents) {}

  get isFadingOut(): boolean {
    return this.fade?.isOut ?? false
  }
  get isPaused(): boolean {
    return this.element?.paused ?? true
  }
  get hasSource(): boolean {
    return Boolean(this.element?.getAttribute('src') && !this.element.error)
  }
  get playing(): HTMLAudioElement | null {
    return this.element && !this.element.paused ? this.element : null
  }
  /** Whether a paused track can continue: it is still loaded and has not reached its end. */
  get canContinue(): boolean {
    const { element, source } = this
    return Boolean(element && source && !element.ended && !element.error && element.src.includes(source.url))
  }

  /** Call during a tap: some browsers only let an element play later if it was loaded in response to a tap. */
  unlock(): void {
    if (this.element) return
    this.element = this.create()
    this.element.load()
  }

  load(url: string, isOwnCopy: boolean, { loops, rate }: { loops: boolean; rate: number }): void {
    const element = (this.element ??= this.create())
    this.pauseNow()
    const marked = withCorsParam(url)
    if (marked) element.crossOrigin = 'anonymous'
    else element.removeAttribute('crossorigin')
    const next = { url: marked ?? url, isOwnCopy, plainUrl: marked ? url : undefined }
    if (this.source?.url !== next.url) this.releaseSource()
    this.source = next
    element.src = next.url
    element.loop = loops
    setRate(element, rate)
  }

  play(): void {
    const { element, source } = this
    if (!element) return
    this.cancelFade()
    this.fade = { isOut: false, cancel: fadeInAudio(element) }
    playMedia(element).catch((failure: unknown) => {
      // Not an error: a newer source or a pause interrupted `play()`. Loading errors are reported by the `error` event.
      if (source !== this.source || element.error || isAbortLikeError(failure)) return
      appLogger.error('[AudioPlayerStore] 播放失败', { error: String(failure) })
      this.cancelFade()
      this.events.onRefusal()
    })
  }

  fadeOut(onSilent: () => void): void {
    const { element } = this
    if (!element) return
    this.cancelFade()
    const cancel = fadeOutAudio(element, () => {
      this.fade = null
      onSilent()
      element.pause()
    })
    this.fade = { isOut: true, cancel }
  }

  pauseNow(): void {
    this.cancelFade()
    this.element?.pause()
  }

  cancelFade(): void {
    this.fade?.cancel()
    this.fade = null
  }

  seek(seconds: number): void {
    if (this.element) this.element.currentTime = seconds
  }

  set({ loops, rate }: { loops?: boolean; rate?: number }): void {
    const { element } = this
    if (!element) return
    if (loops !== undefined) element.loop = loops
    if (rate !== undefined) setRate(element, rate)
  }

  release(): void {
    const { element } = this
    this.cancelFade()
    this.element = null
    if (element) {
      element.pause()
      element.removeAttribute('src')
      element.load()
    }
    this.releaseSource()
  }

  /** Revokes the URL if this player created it for a cached copy. Other URLs belong to their creators. */
  private releaseSource(): void {
    if (this.source?.isOwnCopy) revokeMediaUrls([this.source.url])
    this.source = null
  }

  /** Tries again without CORS: some hosts refuse it, but still let the sound play. */
  private retryWithoutCors(element: HTMLAudioElement): boolean {
    const url = this.source?.plainUrl
    if (!url) return false
    const wasPlaying = !element.paused
    this.source = { url, isOwnCopy: false }
    element.removeAttribute('crossorigin')
    element.src = url
    if (wasPlaying) this.play()
    return true
  }

  private create(): HTMLAudioElement {
    const element = new Audio()
    element.preload = 'auto'
    /** Ignores events of an element that was released. */
    const listen = (name: string, react: () => void) =>
      element.addEventListener(name, () => {
        if (this.element === element) react()
      })
    const length = () => (element.duration > 0 && Number.isFinite(element.duration) ? element.duration : 0)
    listen('timeupdate', () => this.events.onProgress(element.currentTime, length()))
    listen('loadedmetadata', () => this.events.onLength(length()))
    listen('ended', () => {
      this.cancelFade()
      this.events.onEnded()
    })
    listen('pause', () => this.events.onPause())
    listen('play', () => this.events.onPlay())
    listen('error', () => {
      if (this.retryWithoutCors(element)) return
      this.cancelFade()
      appLogger.error('[AudioPlayerStore] 音频播放出错', {
        errorCode: element.error?.code ?? -1,
        src: unsigned(element.currentSrc || element.src),
      })
      element.pause()
      this.events.onFailure()
    })
    return element
  }
}

/** Loading a source resets `playbackRate` to `defaultPlaybackRate`, so both are set. */
function setRate(element: HTMLAudioElement, rate: number): void {
  element.defaultPlaybackRate = rate
  element.playbackRate = rate
}

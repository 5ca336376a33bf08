import { isAbortLikeError } from '@/core/log/networkFailures'

interface PlayOptions {
  /** Start position, from 0 to 1. */
  startFraction?: number
  /** Only load the audio, without playing it. */
  paused?: boolean
}

interface ChunkProgress {
  currentTime: number
  /** 0 until it is known. */
  duration: number
}

const toError = (failure: unknown, text: string): Error => (failure instanceof Error ? failure : new Error(text))

/** Plays chunks of speech, one at a time, with a single audio element. */
export class ChunkPlayer {
  private element?: HTMLAudioElement
  private current?: { resolve: () => void; reject: (error: Error) => void }
  private startFraction = 0
  private listener?: (progress: ChunkProgress) => void

  /** Must be called in the handler of the user's tap. Otherwise some browsers block the audio when it starts later. */
  unlock(): void {
    if (this.element || typeof Audio === 'undefined') return
    this.element = this.createElement()
    this.element.load()
  }

  /** Resolves when the chunk has ended, or when it was stopped or replaced by another one. */
  play(url: string, { startFraction = 0, paused = false }: PlayOptions = {}): Promise<void> {
    if (typeof Audio === 'undefined') return Promise.reject(new Error('当前环境不支持音频播放'))
    const element = (this.element ??= this.createElement())
    this.settle()
    element.pause()
    this.startFraction = startFraction
    element.src = url
    return new Promise((resolve, reject) => {
      const started = { resolve, reject }
      this.current = started
      if (paused) return element.load()
      element.play().catch((failure: unknown) => {
        // Not an error: the chunk was paused or replaced before it could start.
        if (this.current !== started || (element.paused && isAbortLikeError(failure))) return
        this.settle(toError(failure, '音频播放失败'))
      })
    })
  }

  pause(): void {
    this.element?.pause()
  }

  async resume(): Promise<void> {
    await this.element?.play()
  }

  stop(): void {
    this.startFraction = 0
    this.settle()
    if (!this.element) return
    this.element.pause()
    this.element.removeAttribute('src')
    // Releases the loaded audio.
    this.element.load()
  }

  seek(seconds: number): void {
    const { duration } = this.getProgress()
    if (!this.element || !duration) return
    this.element.currentTime = Math.min(duration, Math.max(0, seconds))
    this.report()
  }

  getProgress(): ChunkProgress {
    const element = this.element
    if (!element?.hasAttribute('src')) return { currentTime: 0, duration: 0 }
    const duration = Number.isFinite(element.duration) ? element.duration : 0
    return { duration, currentTime: Math.min(element.currentTime || 0, duration || Infinity) }
  }

  onProgress(listener: (progress: ChunkProgress) => void): () => void {
    this.listener = listener
    return () => {
      if (this.listener === listener) this.listener = undefined
    }
  }

  private createElement(): HTMLAudioElement {
    const element = new Audio()
    element.preload = 'auto'
    element.addEventListener('ended', () => this.settle())
    element.addEventListener('error', () => {
      if (element.hasAttribute('src')) this.settle(new Error('音频播放失败'))
    })
    for (const event of ['timeupdate', 'durationchange', 'seeked']) element.addEventListener(event, () => this.report())
    element.addEventListener('loadedmetadata', () => {
      const { duration } = this.getProgress()
      try {
        if (this.startFraction && duration) element.currentTime = this.startFraction * duration
        this.startFraction = 0
      } catch (failure) {
        this.settle(toError(failure, '音频定位失败'))
      }
      this.report()
    })
    return element
  }

  /** Until playback has moved to its start position, the progress would be wrong, so it isn't reported. */
  private report(): void {
    if (!this.startFraction) this.listener?.(this.getProgress())
  }

  private settle(error?: Error): void {
    const ended = this.current
    this.current = undefined
    if (error) ended?.reject(error)
    else ended?.resolve()
  }
}

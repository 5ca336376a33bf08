import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { playClip, type PlayedClip } from './playClip'
import { preloadClip } from './preloadClip'
import { isLineKnown, spokenLine, takeLine } from './spokenLines'

const CLIPS = `${import.meta.env.BASE_URL.replace(/\/$/, '')}/voice`

/** The URL of a number's recording. There are recordings from 1 to 100. */
function countClip(count: string): string | undefined {
  const number = /^\d+$/.test(count) ? Number(count) : 0
  return number >= 1 && number <= 100 ? `${CLIPS}/count/${number}.mp3` : undefined
}
const cueClip = (name: string): string => `${CLIPS}/cue/${name}.mp3`

/**
 * The voice of an exercise or workout. If two lines are requested in quick succession, only the second is played.
 * Numbers passed to `announce` have their own queue and don't interrupt a line. The methods never reject: what can't be
 * played is skipped.
 */
export class VoiceGuide {
  readonly supported = true
  /** The number of the latest request. If a line's audio arrives after a newer request, it isn't played. */
  private turn = 0
  private speech?: PlayedClip
  private count?: PlayedClip
  private counts: string[] = []
  private isCounting = false

  /** Plays the recording at `url`. Without a URL the server synthesises the text. */
  readonly speak = async (text: string, url?: string): Promise<void> => {
    if (!text.trim()) return
    this.cancel()
    if (url) return this.play(url)
    const { turn } = this
    const line = spokenLine(text)
    try {
      const spoken = await line
      if (turn !== this.turn) return
      takeLine(text, line)
      await this.play(spoken)
      URL.revokeObjectURL(spoken)
    } catch (failure) {
      appLogger.warn('[Mindfulness] 语音播放失败', { error: failureText(failure) })
    }
  }

  readonly speakCount = async (count: string): Promise<void> => {
    const url = countClip(count)
    if (!url) return
    this.cancel()
    await this.play(url)
  }

  readonly speakCue = async (name: string): Promise<void> => {
    this.cancel()
    await this.play(cueClip(name))
  }

  /** Plays a number after the ones that are already queued, also while a line is being spoken. */
  readonly announce = (count: string): void => {
    const url = countClip(count)
    if (!url) return
    this.counts.push(url)
    if (!this.isCounting) void this.playCounts()
  }

  readonly cancel = (): void => {
    this.turn += 1
    this.counts = []
    this.speech?.stop()
    this.count?.stop()
  }

  readonly prefetchTts = (text: string): void => {
    if (!text.trim() || isLineKnown(text)) return
    spokenLine(text).catch((failure: unknown) =>
      appLogger.warn('[Mindfulness] 语音预取失败', { error: failureText(failure) }),
    )
  }

  readonly prefetchUrl = (url: string | undefined): void => {
    if (url) preloadClip(url)
  }

  readonly prefetchCount = (count: string): void => this.prefetchUrl(countClip(count))

  readonly prefetchCue = (name: string): void => this.prefetchUrl(cueClip(name))

  private play(url: string): Promise<void> {
    this.speech = playClip(url, { isPatient: true })
    return this.speech.ended
  }

  private async playCounts(): Promise<void> {
    this.isCounting = true
    for (let url = this.counts.shift(); url; url = this.counts.shift()) {
      this.count = playClip(url, { isPatient: false })
      await this.count.ended
    }
    this.isCounting = false
  }
}

import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { isAbortLikeError } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { watchMediaElement } from '@/media/watchMediaElements'
import { getTtsPreviewSamples, synthesizeSpeech, type TtsPreviewSample } from '@/services/speech'

const SPOKEN = '你好，我是小汐，很高兴为你朗读。'

export interface VoicePreview {
  voiceId: string
  phase: 'generating' | 'playing'
}

/** Plays one voice sample at a time. `start` and `stop` cancel the previous one, even while it is being generated. */
class VoicePreviewPlayer {
  private run = 0
  private sound: HTMLAudioElement | undefined
  private ownUrl: string | undefined
  private samples: TtsPreviewSample[] = []

  constructor(private show: (preview: VoicePreview | undefined) => void) {}

  async loadSamples(): Promise<void> {
    this.samples = await getTtsPreviewSamples().catch(() => [])
  }

  stop = (): void => {
    this.run += 1
    this.silence()
    this.show(undefined)
  }

  async start(voiceId: string, speechRate: number): Promise<void> {
    this.stop()
    const { run } = this
    const isCurrent = () => run === this.run
    const play = async (url: string) => {
      this.show({ voiceId, phase: 'playing' })
      await this.play(url)
      if (isCurrent()) this.stop()
    }
    const sample = this.samples.find((each) => each.voiceId === voiceId && each.speechRate === speechRate)
    if (sample)
      try {
        return await play(sample.url)
      } catch {
        if (!isCurrent()) return
      }
    try {
      this.show({ voiceId, phase: 'generating' })
      const url = await synthesizeSpeech({ text: SPOKEN, scene: 'chat_read', voiceId, speechRate })
      if (!isCurrent()) return URL.revokeObjectURL(url)
      this.ownUrl = url
      await play(url)
    } catch (failure) {
      if (!isCurrent()) return
      this.stop()
      toast.error(messageOf(failure, '试听失败，请稍后重试'))
    }
  }

  /** Resolves when the sound has ended or was stopped. */
  private async play(url: string): Promise<void> {
    this.silence({ keepUrl: true })
    const sound = new Audio(url)
    this.sound = sound
    watchMediaElement(sound)
    const ended = new Promise<void>((resolve, reject) => {
      sound.onended = () => resolve()
      sound.onpause = () => resolve()
      sound.onerror = () => reject(new Error('试听播放失败，请稍后重试'))
    })
    await Promise.all([
      ended,
      sound.play().catch((failure: unknown) => {
        if (!isAbortLikeError(failure)) throw failure
      }),
    ])
  }

  private silence({ keepUrl = false } = {}): void {
    this.sound?.pause()
    this.sound = undefined
    if (keepUrl) return
    if (this.ownUrl) URL.revokeObjectURL(this.ownUrl)
    this.ownUrl = undefined
  }
}

export function useVoicePreview() {
  const [preview, setPreview] = useState<VoicePreview>()
  const [player] = useState(() => new VoicePreviewPlayer(setPreview))
  useEffect(() => {
    void player.loadSamples()
    return player.stop
  }, [player])
  const toggle = (voiceId: string, speechRate: number) =>
    preview?.voiceId === voiceId ? player.stop() : void player.start(voiceId, speechRate)
  return { preview, toggle, stop: player.stop }
}

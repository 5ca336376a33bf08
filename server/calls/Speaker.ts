/** Speaks an answer sentence by sentence, while it is still being written. Sends the sound just before it is played. */
import { setTimeout } from 'node:timers/promises'
import { cleanTextForSpeech } from '../../src/chat/readAloud/speechText.ts'

interface SpeakerOptions {
  /** How fast 小汐 speaks: 1 is natural, 0 is at once. */
  pace: number
  signal: AbortSignal
  /** Returns raw audio: 24,000 samples a second, 16 bits each. */
  voice: (words: string) => Promise<Uint8Array<ArrayBuffer>>
  onWords: (words: string) => void
  onSound: (frame: Uint8Array<ArrayBuffer>) => void
}

const FRAME_MS = 100
const FRAME_BYTES = (24_000 * 2 * FRAME_MS) / 1000
/**
 * Sound is sent this much earlier than it is played. So at most this much is still played after the user has
 * interrupted.
 */
const AHEAD_MS = 300
/** The app plays a little later than it receives, so `end` waits this much longer. */
const LAST_SOUND_MS = 200

/** Matches the first complete sentence. The number before a list entry, such as "1. ", isn't a sentence. */
const SENTENCE = /^[^]*?(?:[。！？；\n]|(?<!\d)[.!?]\s)/
/**
 * Matches text that can be spoken. An emoji or a quotation mark may remain alone after the last sentence, and some
 * voices would make a noise for it.
 */
const SOUNDS = /[\p{L}\p{N}]/u

export class Speaker {
  private text = ''
  /** The sentences that haven't been played to their end. */
  private readonly sentences: string[] = []
  /**
   * Settles when the latest sentence starts to play. Only then is the sound of the next one made, because the user may
   * interrupt before it is needed.
   */
  private begun: Promise<unknown> = Promise.resolve()
  private said: Promise<unknown> = Promise.resolve()
  private heardUntil = 0

  constructor(private readonly options: SpeakerOptions) {}

  isSilenced = (): boolean => this.options.signal.aborted
  /** The text that wasn't played before the user interrupted. */
  rest = (): string => this.sentences.join('') + this.text

  add(piece: string): void {
    this.text += piece
    for (let sentence = SENTENCE.exec(this.text); sentence; sentence = SENTENCE.exec(this.text)) {
      this.text = this.text.slice(sentence[0].length)
      this.say(sentence[0])
    }
  }

  /** Waits until everything has been played. Rejects if the user interrupts. */
  async end(): Promise<void> {
    const last = this.text
    this.text = ''
    this.say(last)
    await this.said
    await this.reach(this.heardUntil + LAST_SOUND_MS * this.options.pace)
  }

  private say(sentence: string): void {
    const words = cleanTextForSpeech(sentence)
    if (!words) return
    this.sentences.push(sentence)
    const { signal, voice, onWords } = this.options
    const sound = this.begun.then(() => {
      signal.throwIfAborted()
      return SOUNDS.test(words) ? voice(words) : new Uint8Array()
    })
    const begun = Promise.all([sound, this.said])
    this.begun = begun
    this.said = begun.then(async ([bytes]) => {
      signal.throwIfAborted()
      onWords(words + (/\s$/.exec(sentence)?.[0] ?? ''))
      await this.play(bytes)
      this.sentences.shift()
    })
    // Prevents an unhandled rejection: `end` reports the failure.
    this.said.catch(() => {})
  }

  private async play(sound: Uint8Array<ArrayBuffer>): Promise<void> {
    const { pace, onSound } = this.options
    for (let at = 0; at < sound.length; at += FRAME_BYTES) {
      await this.reach(this.heardUntil - AHEAD_MS * pace)
      onSound(sound.slice(at, at + FRAME_BYTES))
      this.heardUntil = Math.max(this.heardUntil, performance.now()) + FRAME_MS * pace
    }
  }

  private reach(moment: number): Promise<void> {
    return setTimeout(Math.max(0, moment - performance.now()), undefined, { signal: this.options.signal })
  }
}

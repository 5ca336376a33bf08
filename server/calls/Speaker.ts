/** Says an answer aloud while it still grows: sentence by sentence, and no faster than it is heard. */
import { setTimeout } from 'node:timers/promises'
import { cleanTextForSpeech } from '../../src/chat/readAloud/speechText.ts'

interface SpeakerOptions {
  /** 1 is natural, 0 is at once. */
  pace: number
  signal: AbortSignal
  /** 24,000 samples a second, 16 bits each. */
  voice: (words: string) => Promise<Uint8Array<ArrayBuffer>>
  onWords: (words: string) => void
  onSound: (frame: Uint8Array<ArrayBuffer>) => void
}

const FRAME_MS = 100
const FRAME_BYTES = (24_000 * 2 * FRAME_MS) / 1000
/** So much is heard at most after the user has begun to talk over it. */
const AHEAD_MS = 300
/** The app plays a little later than it receives. */
const LAST_SOUND_MS = 200

/** The number before an entry of a list is no sentence. */
const SENTENCE = /^[^]*?(?:[。！？；\n]|(?<!\d)[.!?]\s)/
/** A smiley or a quotation mark may stand alone behind the last sentence: some voices would make a noise of it. */
const SOUNDS = /[\p{L}\p{N}]/u

export class Speaker {
  private text = ''
  /** Those that were not heard to their end. */
  private readonly sentences: string[] = []
  /** Settles when the latest sentence begins to sound. Then the next one is made, and no more: it may never be heard. */
  private begun: Promise<unknown> = Promise.resolve()
  private said: Promise<unknown> = Promise.resolve()
  private heardUntil = 0

  constructor(private readonly options: SpeakerOptions) {}

  isSilenced = (): boolean => this.options.signal.aborted
  /** What it was to say when it was cut off. */
  rest = (): string => this.sentences.join('') + this.text

  add(piece: string): void {
    this.text += piece
    for (let sentence = SENTENCE.exec(this.text); sentence; sentence = SENTENCE.exec(this.text)) {
      this.text = this.text.slice(sentence[0].length)
      this.say(sentence[0])
    }
  }

  /** Waits until the last word was heard, and fails when it is cut off. */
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
    // Whoever waits for the end hears of it.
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

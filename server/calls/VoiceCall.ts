/** One call from its start to its end: listens, answers aloud, and stops speaking when the user interrupts. */
import { randomUUID } from 'node:crypto'
import { answerMessage } from '../assistant/answerMessage.ts'
import { isInDanger } from '../assistant/danger.ts'
import { isGoodbye } from '../assistant/fallbackAnswer.ts'
import { greetingAt } from '../assistant/wording.ts'
import { ApiError } from '../http/errors.ts'
import { wavFile } from '../media/wavFile.ts'
import type { ChatMessage } from '../messages.ts'
import { chatMessages, chatOf } from '../resources/chatHistory.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { CallReplyWriter } from './CallReplyWriter.ts'
import { Speaker } from './Speaker.ts'
import { SpeechDetector } from './SpeechDetector.ts'

interface Caller {
  userId: string
  /** The chat from which the call was started. */
  sessionId?: string
  voiceId?: string
  origin: string
}
interface Line {
  send: (type: string, fields?: object) => void
  sound: (frame: Uint8Array<ArrayBuffer>) => void
}

/**
 * If no sound arrives for this long, the user's speech has ended: a muted microphone doesn't send silence, it sends
 * nothing.
 */
const SILENT_LINE_MS = 1000
const RATE = 16_000
/** Only the latest two minutes of speech are kept: next to a television, the speech never ends. */
const MAX_BYTES = 120 * RATE * 2

export class VoiceCall {
  private readonly detector = new SpeechDetector({
    onStart: () => {
      this.silence()
      this.begun += 1
      this.line.send('user_start')
    },
    onEnd: (speech) => void this.endTurn(speech),
  })
  private speaking = new AbortController()
  private readonly lineTimer = setTimeout(() => this.commit(), SILENT_LINE_MS)
  /** Speech without a transcript. If the user continues after a short pause, everything is transcribed together. */
  private unheard = Buffer.alloc(0)
  /** How often the user has begun to speak. */
  private begun = 0
  /**
   * The latest transcription. The next one waits for it, and is skipped if the user speaks again meanwhile. This saves
   * requests, which may cost money.
   */
  private hearing: Promise<unknown> = Promise.resolve()
  /** The writer of the latest answer. */
  private writer?: CallReplyWriter
  /** Resolves to true if the call ends after the latest answer. */
  private answered = Promise.resolve(false)
  private readonly said: ChatMessage[] = []

  constructor(
    private readonly world: World,
    private readonly caller: Caller,
    private readonly line: Line,
  ) {}

  greet(): Promise<void> {
    const hello = greetingAt(userClock(this.world, this.caller.userId).time())
    return this.speak((speaker) => speaker.add(`${hello}，我在。`))
  }

  listen(samples: Int16Array): void {
    this.lineTimer.refresh()
    this.detector.listen(samples)
  }

  /** Ends the user's speech, so that it is answered now. */
  commit = (): void => this.detector.finish()
  silence = (): void => this.speaking.abort()

  /**
   * Ends the call. What the user said last is still transcribed and carried out. Waits for the transcript, because it
   * belongs to the record of the call.
   */
  async end(): Promise<void> {
    this.commit()
    this.cutOff()
    await this.hearing
  }

  /** Stops listening and speaking at once. A sentence that the user has begun is dropped. */
  cutOff(): void {
    clearTimeout(this.lineTimer)
    this.silence()
  }

  private endTurn(speech: Buffer): Promise<void> {
    this.unheard = Buffer.concat([this.unheard, speech]).subarray(-MAX_BYTES)
    const { begun } = this
    return this.speak(async (speaker) => {
      const heard = this.hearing.then(() => this.hear(begun, speaker))
      this.hearing = heard.catch(() => {})
      const words = await heard
      if (words) this.answered = this.answer(words)
      this.writer?.continueWith(speaker)
      return this.answered
    })
  }

  /**
   * Returns the transcript. It is undefined if the user continues to speak: then everything is transcribed again later.
   */
  private async hear(begun: number, speaker: Speaker): Promise<string | undefined> {
    if (begun !== this.begun) return undefined
    const { world, caller, unheard: sound } = this
    const file = { id: caller.userId, filename: 'call.wav', seconds: Math.ceil(sound.length / 2 / RATE) }
    const read = async () => wavFile(sound, { rate: RATE, bits: 16 })
    const { text } = await world.transcribe({ ...file, read }).catch((failure) => {
      speaker.add(`${errorTextOf(failure)}。在聊天里打字就行。`)
      return { text: '' }
    })
    if (begun !== this.begun) return undefined
    this.unheard = Buffer.alloc(0)
    if (text) this.line.send('user_asr_done', { text })
    return text
  }

  /** Answers the text as if it had been typed in the chat. */
  private async answer(text: string): Promise<boolean> {
    const { world, caller, said } = this
    const { userId, origin } = caller
    const turn = { userId, text, sessionId: chatOf(caller.sessionId), origin, query: {}, isCall: true }
    this.writer?.stop.abort()
    const writer = (this.writer = new CallReplyWriter(world, turn, this.line.send))
    // Waits until the last answer is complete, so that `before` also contains its actions. Otherwise they would be
    // carried out again.
    await this.answered.catch(() => {})
    const before = [...chatMessages(world, userId, turn.sessionId), ...said]
    said.push({ userId, role: 'user', content: text })
    try {
      await answerMessage(writer, { before, messageId: randomUUID() })
    } catch (failure) {
      writer.speak(`${errorTextOf(failure)}。`)
    } finally {
      said.push({ userId, ...writer.reply })
    }
    const latest = said.filter(({ role }) => role === 'user').slice(-2)
    // The call goes on after a goodbye if the user has just spoken of not wanting to live.
    return isGoodbye(text) && !latest.some(({ content }) => isInDanger(content))
  }

  /** Speaks the text that `give` adds, until the user interrupts. `give` returns true if the call ends after it. */
  private async speak(give: (speaker: Speaker) => Promise<boolean> | void): Promise<void> {
    const { world, caller, line } = this
    this.silence()
    const { signal } = (this.speaking = new AbortController())
    let hasBegun = false
    const speaker = new Speaker({
      pace: world.pace,
      signal,
      voice: (words) => world.speak(words, { format: 'pcm', voiceId: caller.voiceId }),
      onSound: line.sound,
      onWords(text) {
        if (!hasBegun) line.send('assistant_start')
        hasBegun = true
        line.send('assistant_text', { text })
      },
    })
    try {
      const exitIntent = (await give(speaker)) === true
      await speaker.end()
      line.send('assistant_done', { exitIntent })
    } catch (failure) {
      if (signal.aborted) return
      this.answered = Promise.resolve(false)
      console.error('voice call', failure)
      line.send('error', { message: '小汐暂时无法回答，请再说一次' })
    }
  }
}

function errorTextOf(failure: unknown): string {
  if (failure instanceof ApiError) return failure.message
  throw failure
}

/** One call from its start to its end: listens, answers aloud, and falls silent when it is talked over. */
import { randomUUID } from 'node:crypto'
import { Refusal } from '../answers.ts'
import { isGoodbye } from '../assistant/answerTo.ts'
import { answerTurn } from '../assistant/answerTurn.ts'
import { isInDanger } from '../assistant/danger.ts'
import type { Said } from '../messages.ts'
import { chatMessages, chatOf } from '../resources/chatHistory.ts'
import { helloAt } from '../steward/wording.ts'
import { userClock } from '../userClock.ts'
import { wavFile } from '../wavFile.ts'
import type { World } from '../World.ts'
import { Answer } from './Answer.ts'
import { CallStage } from './CallStage.ts'
import { Speaker } from './Speaker.ts'
import { SpeechDetector } from './SpeechDetector.ts'

interface Caller {
  userId: string
  /** Of the chat from which the call was made. */
  sessionId?: string
  voiceId?: string
  origin: string
}
interface Line {
  say: (type: string, fields?: object) => void
  sound: (frame: Uint8Array<ArrayBuffer>) => void
}

/** A muted microphone sends no quiet, it sends nothing. */
const SILENT_LINE_MS = 1000
const RATE = 16_000
/** Two minutes. Beside a television the words would never end. */
const MOST_BYTES = 120 * RATE * 2

export class VoiceCall {
  private readonly detector = new SpeechDetector({
    onStart: () => this.beginTurn(),
    onEnd: (speech) => void this.endTurn(speech),
  })
  private voice = new AbortController()
  private lineTimer: NodeJS.Timeout | undefined
  /** Whoever goes on after a breath is heard as a whole. */
  private unheard = Buffer.alloc(0)
  /** How often the user has begun to speak. */
  private begun = 0
  /** The next one waits for it: each is sent all that was said since the last answer, and costs. */
  private hearing: Promise<unknown> = Promise.resolve()
  private answer = new Answer()
  private readonly said: Said[] = []

  constructor(
    private readonly world: World,
    private readonly caller: Caller,
    private readonly line: Line,
  ) {}

  greet(): Promise<void> {
    const hello = helloAt(userClock(this.world, this.caller.userId).time())
    return this.speak((speaker) => speaker.add(`${hello}，我在。`))
  }

  listen(samples: Int16Array): void {
    clearTimeout(this.lineTimer)
    this.detector.listen(samples)
    this.lineTimer = setTimeout(() => this.detector.finish(), SILENT_LINE_MS)
  }

  /** Answers what was said until now. */
  commit = (): void => this.detector.finish()
  silence = (): void => this.voice.abort()

  /** What was said is still heard and done. Waits for the words: they belong to the record of the call. */
  async close(): Promise<void> {
    clearTimeout(this.lineTimer)
    this.commit()
    this.silence()
    await this.hearing
  }

  private beginTurn(): void {
    this.silence()
    this.begun += 1
    this.line.say('user_start')
  }

  private endTurn(speech: Buffer): Promise<void> {
    this.unheard = Buffer.concat([this.unheard, speech]).subarray(-MOST_BYTES)
    const { begun } = this
    const heard = this.hearing.then(() => this.hear(begun))
    this.hearing = heard.catch(() => undefined)
    return this.speak(async (speaker, silenced) => {
      const words = await heard
      if (words instanceof Refusal) {
        speaker.add(`${words.message}。在聊天里打字就行。`)
        return false
      }
      if (words) {
        this.answer.end()
        this.answer = new Answer()
        this.answer.ended = this.give(this.answer, words)
      }
      this.answer.goOn(speaker, silenced)
      return this.answer.ended
    })
  }

  /** Nothing where the user goes on speaking: then all of it is heard once more. */
  private async hear(begun: number): Promise<string | Refusal | undefined> {
    if (begun !== this.begun) return undefined
    const { world, caller, unheard: sound } = this
    const file = { id: caller.userId, filename: 'call.wav', seconds: Math.ceil(sound.length / 2 / RATE) }
    const read = async () => wavFile(sound, { rate: RATE, bits: 16 })
    const heard = await world.hear({ ...file, read }).then(({ text }) => text.trim(), readRefusal)
    if (begun !== this.begun) return undefined
    this.unheard = Buffer.alloc(0)
    if (heard && typeof heard === 'string') this.line.say('user_asr_done', { text: heard })
    return heard
  }

  /** As if it had been typed. */
  private async give({ say, stopped }: Answer, text: string): Promise<boolean> {
    const { world, caller, line, said } = this
    const { userId, origin } = caller
    const turn = { userId, text, sessionId: chatOf(caller.sessionId), origin, query: {}, isCall: true }
    const stage = new CallStage(world, turn, stopped, { say, show: line.say })
    const before = [...chatMessages(world, userId, turn.sessionId), ...said]
    said.push({ userId, role: 'user', content: text })
    try {
      await answerTurn(stage, { before, wishId: randomUUID() })
    } catch (failure) {
      say(`${readRefusal(failure).message}。`)
    } finally {
      said.push({ userId, ...stage.reply })
    }
    const latest = said.filter(({ role }) => role === 'user').slice(-2)
    // Nobody who speaks of not wanting to live is left with it.
    return isGoodbye(text) && !latest.some(({ content }) => isInDanger(content))
  }

  /** Says what `give` brings until it is talked over. `give` tells whether the call ends with it. */
  private async speak(give: (speaker: Speaker, silenced: AbortSignal) => Promise<boolean> | void): Promise<void> {
    const { world, caller, line } = this
    this.silence()
    const { signal } = (this.voice = new AbortController())
    const { voiceId } = caller
    let hasBegun = false
    const speaker = new Speaker({
      pace: world.pace,
      signal,
      voice: (words) => world.speak(words, { format: 'pcm', voiceId }),
      onSound: line.sound,
      onWords(text) {
        if (!hasBegun) line.say('assistant_start')
        hasBegun = true
        line.say('assistant_text', { text })
      },
    })
    try {
      const exitIntent = (await give(speaker, signal)) === true
      await speaker.end()
      line.say('assistant_done', { exitIntent })
    } catch (failure) {
      if (signal.aborted) return
      this.answer = new Answer()
      console.error('voice call', failure)
      line.say('error', { message: '小汐暂时无法回答，请再说一次' })
    }
  }
}

function readRefusal(failure: unknown): Refusal {
  if (failure instanceof Refusal) return failure
  throw failure
}

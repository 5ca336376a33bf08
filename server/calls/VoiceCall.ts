/** One call from its start to its end: listens, answers aloud, and falls silent when it is talked over. */
import { randomUUID } from 'node:crypto'
import { setImmediate, setTimeout } from 'node:timers/promises'
import { Refusal } from '../answers.ts'
import { proposalsOf } from '../proposals/proposals.ts'
import { perform, type Tool } from '../tools/Tool.ts'
import type { World } from '../World.ts'
import { Ear } from './Ear.ts'
import { speakAloud } from './speakAloud.ts'
import { answerAloud, nextHeard, type Talk } from './subjects.ts'
import { takeTold } from './toldWords.ts'

interface Line {
  say: (type: string, fields?: object) => void
  sound: (frame: Uint8Array<ArrayBuffer>) => void
}

/** A muted microphone sends no quiet, it sends nothing. */
const SILENT_LINE_MS = 1000
const MS_A_LETTER = 80
const THINKING_MS = 500
const TOOL_MS = 900

export class VoiceCall {
  private readonly id = randomUUID()
  private readonly ear = new Ear({
    onStart: () => this.beginTurn(),
    onSpeech: (milliseconds) => this.hearMore(milliseconds),
    onEnd: () => this.endTurn(),
  })
  private reply = new AbortController()
  private lineTimer: NodeJS.Timeout | undefined
  private turn = 0
  private readonly answers: string[] = []
  private words = ''
  private wordsTold = 0

  constructor(
    private readonly world: World,
    private readonly userId: string,
    private readonly sessionId: string | null,
    private readonly line: Line,
  ) {}

  listen(samples: Int16Array): void {
    clearTimeout(this.lineTimer)
    this.ear.listen(samples)
    this.lineTimer = globalThis.setTimeout(() => this.ear.finish(), SILENT_LINE_MS)
  }

  /** Answers what was said until now. */
  commit = (): void => this.ear.finish()

  silence = (): void => this.reply.abort()

  close(): void {
    clearTimeout(this.lineTimer)
    this.silence()
  }

  private beginTurn(): void {
    this.silence()
    this.words = takeTold(this.world, this.userId) ?? nextHeard(this.turn)
    this.wordsTold = 0
    this.line.say('user_start')
  }

  private hearMore(milliseconds: number): void {
    const count = Math.min(this.words.length, Math.ceil(milliseconds / MS_A_LETTER))
    if (count === this.wordsTold) return
    this.wordsTold = count
    this.line.say('user_asr', { text: this.words.slice(0, count) })
  }

  private endTurn(): void {
    this.line.say('user_asr_done', { text: this.words })
    void this.answer(this.words)
  }

  async answer(heard: string): Promise<void> {
    this.silence()
    const { signal } = (this.reply = new AbortController())
    try {
      await this.wait(THINKING_MS, signal)
      const exitIntent = await answerAloud(this.createTalk(signal), heard)
      this.line.say('assistant_done', { exitIntent })
    } catch (failure) {
      if (signal.aborted) return
      console.error('voice call', failure)
      this.line.say('error', { message: '小汐暂时无法回答，请再说一次' })
    }
  }

  private createTalk(signal: AbortSignal): Talk {
    const { world, line, answers } = this
    this.turn++
    return {
      answers,
      say(text) {
        answers.unshift(text)
        line.say('assistant_start')
        const onWords = (piece: string) => line.say('assistant_text', { text: piece })
        return speakAloud(text, { pace: world.pace, signal, onWords, onSound: line.sound })
      },
      runTool: async (used, input) => {
        const call = { callId: randomUUID(), name: used.name }
        line.say('tool_call', call)
        // A tool that was begun is finished, also when the user speaks meanwhile.
        await this.wait(TOOL_MS)
        line.say('tool_result', { ...call, ...(await this.carryOut(used, input)) })
        signal.throwIfAborted()
      },
    }
  }

  private async carryOut(used: Tool, input: unknown) {
    const { world, userId, id, sessionId } = this
    // No turn of a call shows a file.
    const asked = { world, userId, sessionId, origin: '' }
    try {
      const { card, proposalId } = await perform(used, asked, input)
      const proposal = proposalId && proposalsOf(world).find(userId, proposalId)
      // The app tells by it where it was asked for.
      if (proposal) proposalsOf(world).update(proposal, { jobId: `assistant:voice:${id}` })
      return { success: true, card: card?.card, approvalId: proposalId }
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure
      return { success: false, error: failure.message }
    }
  }

  private async wait(milliseconds: number, signal?: AbortSignal): Promise<void> {
    const time = milliseconds * this.world.pace
    await (time > 0 ? setTimeout(time, undefined, { signal }) : setImmediate(undefined, { signal }))
  }
}

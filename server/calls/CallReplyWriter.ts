/**
 * A reply in a call: its text is spoken, its cards and questions are shown on the screen of the call. If the user makes
 * a sound, only the voice stops, because it may be a cough. New words end the whole reply.
 */
import { randomUUID } from 'node:crypto'
import type { Block } from '../assistant/blocks.ts'
import { ReplyWriter, type Turn } from '../assistant/ReplyWriter.ts'
import { addMessage } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { Speaker } from './Speaker.ts'

export class CallReplyWriter extends ReplyWriter {
  /** The latest tool result. Its card and its question are added to it afterwards. */
  private step: Fields = {}
  private speaker?: Speaker
  private unsaid = ''

  constructor(
    world: World,
    turn: Turn,
    private readonly sendToApp: (type: string, fields: Fields) => void,
    readonly stop = new AbortController(),
  ) {
    super(world, turn, stop.signal, notInChat, notInChat)
  }

  /**
   * Continues with a new speaker: it says what the last one hadn't finished, what has been added meanwhile, and what
   * follows.
   */
  continueWith(speaker: Speaker) {
    if (speaker.isSilenced()) return
    speaker.add((this.speaker?.rest() ?? '') + this.unsaid)
    this.speaker = speaker
    this.unsaid = ''
  }

  speak(words: string) {
    if (this.speaker && !this.speaker.isSilenced()) this.speaker.add(words)
    else this.unsaid += words
  }

  override event(type: string, data?: unknown) {
    if (type === 'content') this.speak(data as string)
    if (type === 'tool_result') {
      const { name, success, error, result } = data as Fields & { result: Fields }
      this.step = { callId: randomUUID(), name, success, error }
      this.sendToApp('tool_call', this.step)
      this.sendToApp('tool_result', { ...this.step, data: result.data })
    }
    super.event(type, data)
  }

  override card(event: string | undefined, card: Fields) {
    this.addToStep({ card })
    super.card(event, card)
  }

  override saveCard(card: Fields) {
    this.addToStep({ card })
    super.saveCard(card)
  }

  override saveBlock(id: string, spec: Block) {
    const { type, props } = spec.elements[spec.root]!
    const { proposalId, question = '', options = [] } = props as Asking
    if (type === 'OperationApproval') {
      this.addToStep({ approvalId: proposalId })
      // The question is also added to the chat, because the user can't answer it on the screen of the call after the
      // call has ended.
      const { userId, sessionId } = this.turn
      const own = { role: 'assistant', sessionId } as const
      addMessage(this.world, userId, { ...own, content: `[[ui:${id}]]`, uiSpec: [{ id, spec }] })
    }
    if (type === 'ChatChoice') this.speak(question.endsWith('吗？') ? question : `${question}${options.join('；')}。`)
    super.saveBlock(id, spec)
  }

  /**
   * Adds no pauses between pieces of text, because `Speaker` controls the speed. If the user interrupted during a
   * pause, an action could be done without its card being shown.
   */
  override wait() {
    return super.wait(0)
  }

  override replaceText(text: string) {
    this.speak(text)
    super.replaceText(text)
  }

  /** Keeps the text only for the rest of the call, because the words of a call aren't saved in the chat. */
  override saveStopped(done: string) {
    super.replaceText(this.reply.content + done)
  }

  private addToStep(fields: Fields) {
    Object.assign(this.step, fields)
    this.sendToApp('tool_result', this.step)
  }
}

const notInChat = () => {}

interface Asking {
  proposalId?: string
  question?: string
  options?: string[]
}

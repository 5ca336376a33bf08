/**
 * One reply of 小汐 while it is being written: sends its events to the app, and collects what will be saved in the
 * chat.
 */
import { addMessage, nextTimestamp, type Message } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export interface ChatEvent {
  type: string
  data?: unknown
}
/** A card below a reply, and the event that brings it to the app. */
export interface Card {
  event: string
  card: Fields
}
export interface Turn {
  userId: string
  sessionId: string
  text: string
  /** Address of the server as the app reaches it, for links to files. */
  origin: string
  /** The query parameters of the app's request. */
  query: Readonly<Record<string, string>>
  /** The answer is spoken in a call. */
  isCall?: boolean
}
/** How fast text is sent: the number of characters at a time, and the milliseconds between. */
interface Pace {
  letters?: number
  pause?: number
}

export class ReplyWriter {
  private content = ''
  private thinking = ''
  private readonly kept: Partial<Message>[] = []
  private readonly cards: Fields[] = []
  private readonly uiSpec: Fields[] = []
  private startedAt: string | undefined

  constructor(
    readonly world: World,
    readonly turn: Turn,
    readonly stopped: AbortSignal,
    /** Sends an event to the app. The reply goes on even if the connection is lost. */
    readonly send: (event: ChatEvent) => void,
    readonly loseConnection: () => void,
  ) {}

  /**
   * Call this when the question has been stored. The finished reply gets the time of this call. Otherwise it would stand
   * below messages that the user has written in another tab meanwhile.
   */
  start() {
    this.startedAt = nextTimestamp(this.world, this.turn.userId)
  }

  event(type: string, data?: unknown) {
    this.stopped.throwIfAborted()
    this.send({ type, data })
  }

  async wait(milliseconds: number) {
    const time = milliseconds * this.world.pace
    // With a pace of 0 no timer is used at all, because a test may have stopped the clock.
    await new Promise((resolve) => (time > 0 ? setTimeout(resolve, time) : setImmediate(resolve)))
    this.stopped.throwIfAborted()
  }

  async say(text: string, { letters = 3, pause = 45 }: Pace = {}) {
    const all = Array.from(text)
    for (let at = 0; at < all.length; at += letters) {
      const piece = all.slice(at, at + letters).join('')
      this.event('content', piece)
      this.content += piece
      await this.wait(pause)
    }
  }

  /**
   * For some tool results, the app replaces the reply with a text of its own. The saved reply must have the same text.
   */
  replaceText(text: string) {
    this.content = text
  }

  async think(lines: string[], tools: string[] = []) {
    this.event('thinking_start', { tools })
    for (const line of lines) {
      this.addThought(line)
      await this.wait(600)
    }
    this.event('thinking_end')
  }

  /** Shows a line such as 搜索「开放时间」 while `work` is being done. */
  async showProgress<T>(line: string, work: Promise<T>): Promise<T> {
    this.event('thinking_start', { tools: [] })
    this.addThought(`${line}\n`)
    return work.finally(() => this.send({ type: 'thinking_end' }))
  }

  private addThought(text: string) {
    this.event('thinking_content', text)
    this.thinking += text
  }

  /** Adds a card below the reply. In the history it is a message of its own. */
  card(event: string | undefined, card: Fields) {
    if (event) this.event(event, card)
    this.kept.push({ type: 'card', card })
  }

  /** Adds a card within the text, at the place of its token (`[[card:…]]`). */
  inlineCard(event: string, card: Fields) {
    this.event(event, { ...card, inline: true })
    this.cards.push(card)
  }

  /** Saves a card that the app has received with a tool's result. It is shown at the place of its token. */
  saveCard(card: Fields) {
    this.cards.push(card)
  }

  saveBlock(id: string, spec: unknown) {
    this.uiSpec.push({ id, spec })
  }

  /** The reply as it is at the moment. */
  get reply() {
    return {
      role: 'assistant' as const,
      sessionId: this.turn.sessionId,
      content: this.content,
      ...(this.thinking && { thinking: this.thinking }),
      ...(this.cards.length > 0 && { cards: this.cards }),
      ...(this.uiSpec.length > 0 && { uiSpec: this.uiSpec }),
    }
  }

  /** Saves the reply, and sends its id to the app. */
  finish(suggestedReplies?: string[]) {
    this.stopped.throwIfAborted()
    const { id, timestamp } = this.save()
    this.send({ type: 'done', data: { id, timestamp, suggestedReplies } })
  }

  /**
   * Saves a reply that the user has stopped. `done` describes what 小汐 did before that. It is added to the text, because
   * the model reads the text before its next reply, and would otherwise do the same again.
   */
  saveStopped(done: string, clientId: string) {
    this.content += done
    this.save(clientId)
  }

  private save(clientId?: string): Message {
    const { userId, sessionId } = this.turn
    const finishedAt = new Date().toISOString()
    const own = { role: 'assistant', sessionId, finishedAt, ...(clientId && { clientId }) } as const
    const reply = addMessage(this.world, userId, { ...this.reply, ...own }, this.startedAt)
    for (const message of this.kept) addMessage(this.world, userId, { ...own, ...message }, this.startedAt)
    return reply
  }
}

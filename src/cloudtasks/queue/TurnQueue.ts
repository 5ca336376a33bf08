import { toast } from 'sonner'
import { createStore } from 'zustand'
import { readAuthSession } from '@/auth/sessionRecord'
import { readChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { ActiveJobStatuses, type JobStatus } from '@/services/remoteJobStatus'
import type { QueuedTurn } from '../sending/sendToTask'

interface QueueState {
  /** The first one goes out next. */
  items: readonly QueuedTurn[]
  /** Why the first one was not taken. Nothing goes out by itself until somebody has dealt with it. */
  error?: string
  /** It is being sent at once, out of turn. */
  sendingId?: string
}

export interface Round {
  id: string
  status: JobStatus
  completedAt?: string | null
}

/** What the user has said while a round ran. After each round that ends by itself the next message goes out. */
export class TurnQueue {
  readonly store = createStore<QueueState>(() => ({ items: [] }))
  private latest?: Round
  /** The end after which something went out already: the list of rounds may lag behind. */
  private servedEnd = ''
  private isSending = false
  private isLeft = false
  private readonly userId = readAuthSession()?.user.id

  /** The draft of the conversation in which they were written gets back what can't go out any more. */
  constructor(private readonly draftKey: string) {}

  /** To be called with the latest round whenever it is read. */
  readonly follow = (latest: Round): void => {
    this.latest = latest
    this.sendNext()
  }

  readonly enqueue = (turn: QueuedTurn): void => {
    this.store.setState(({ items }) => ({ items: [...items, turn], error: undefined }))
    // Its pictures may have gone up for longer than the round took.
    this.sendNext()
  }

  readonly remove = (id: string): void =>
    this.store.setState(({ items, error }) => ({
      items: items.filter((turn) => turn.id !== id),
      error: items[0]?.id === id ? undefined : error,
    }))

  readonly retry = (): void => {
    const [first] = this.store.getState().items
    this.store.setState({ error: undefined })
    if (first) void this.send(first, '待发送消息发送失败')
  }

  readonly sendNow = (id: string): void => {
    const turn = this.store.getState().items.find((each) => each.id === id)
    if (!turn || this.isSending) return
    this.store.setState({ sendingId: id })
    void this.send(turn, '立即发送失败').then((isSent) => isSent && toast.success('已发送'))
  }

  readonly enter = (): void => {
    this.isLeft = false
    window.addEventListener('pagehide', this.giveBack)
  }

  /** The page is left, and nobody sends for it. */
  readonly leave = (): void => {
    this.isLeft = true
    window.removeEventListener('pagehide', this.giveBack)
    // The composer leaves at the same moment, and keeps its own text first.
    queueMicrotask(this.giveBack)
  }

  private readonly giveBack = (): void => {
    const { items, sendingId } = this.store.getState()
    this.store.setState({ items: [], error: undefined })
    this.returnTexts(items.filter(({ id }) => id !== sendingId))
  }

  private returnTexts(turns: readonly QueuedTurn[]): void {
    const texts = turns.flatMap(({ displayMessages }) => displayMessages.map(({ content }) => content?.trim()))
    // Whoever has signed out leaves nothing on the device, and nothing for the next user.
    if (!texts.some(Boolean) || !this.userId || readAuthSession()?.user.id !== this.userId) return
    saveChatDraft(this.draftKey, [readChatDraft(this.draftKey)?.text, ...texts].filter(Boolean).join('\n\n'))
  }

  private sendNext(): void {
    const { items, error } = this.store.getState()
    if (!items[0] || error || this.isSending || !this.latest) return
    // Whoever has stopped a round decides what comes next.
    if (!/^(done|failed)$/.test(this.latest.status) || this.servedEnd === endOf(this.latest)) return
    void this.send(items[0], '待发送消息发送失败')
  }

  private async send(turn: QueuedTurn, failed: string): Promise<boolean> {
    if (this.isSending) return false
    this.isSending = true
    const { latest } = this
    if (latest && !ActiveJobStatuses.includes(latest.status)) this.servedEnd = endOf(latest)
    const without = (items: readonly QueuedTurn[]) => items.filter((each) => each !== turn)
    // One that is sent out of turn shows in its place how it goes.
    const isShown = this.store.getState().sendingId !== undefined
    this.store.setState(({ items }) => ({ items: isShown ? items : without(items), error: undefined }))
    try {
      await turn.send()
      this.store.setState(({ items }) => ({ items: without(items) }))
      return true
    } catch (failure) {
      appLogger.warnUnlessTransient(`[Task] ${failed}`, failure)
      if (this.isLeft) {
        this.returnTexts([turn])
        return false
      }
      const reason = messageOf(failure, '待发送消息发送失败，请重试')
      this.store.setState(({ items }) => ({ items: [turn, ...without(items)], error: reason }))
      toast.error(`${failed}：${reason}`)
      return false
    } finally {
      this.isSending = false
      this.store.setState({ sendingId: undefined })
      this.sendNext()
    }
  }
}

const endOf = ({ id, completedAt }: Round): string => `${id} ${completedAt ?? ''}`

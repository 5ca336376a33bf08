import { toast } from 'sonner'
import { createStore } from 'zustand'
import { readAuthSession } from '@/auth/sessionRecord'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import type { ProjectSteeringReceipt, ProjectTurn } from '@/services/projectTurns'
import { isTurnActive, pickLatestTurn } from '../turnTexts'
import { pendingKey, readPending, writePending, type PendingProjectMessage } from './pendingStorage'
import type { ProjectFeed } from './ProjectFeed'

interface QueueState {
  /** The first one goes out next. */
  items: readonly PendingProjectMessage[]
  /** Why the first one was not taken. Nothing goes out by itself until somebody has dealt with it. */
  error?: string
  /** It is on its way. */
  sendingId?: string
}

/** The id under which a text that came too late waits once more. */
export const retryId = ({ id }: Pick<ProjectSteeringReceipt, 'id'>) => `retry-${id}`

/**
 * What the user has said while a turn ran. After each turn that ends on view the next message goes out. The queue lives
 * on the device, so that it outlasts the page, and all windows work on the same one.
 */
export class ProjectQueue {
  readonly store
  private readonly conversationId: string
  /** A message that is said now has to wait. */
  isTurnActive = false
  private isSending = false

  constructor(private readonly feed: ProjectFeed) {
    this.conversationId = feed.id
    this.store = createStore<QueueState>(() => ({ items: readPending(feed.id) }))
  }

  /** Other windows change it too. */
  readonly watch = (): (() => void) => {
    const changed = ({ key }: StorageEvent) => {
      if (key === null || key === pendingKey(this.conversationId))
        this.store.setState({ items: readPending(this.conversationId) })
    }
    window.addEventListener('storage', changed)
    return () => window.removeEventListener('storage', changed)
  }

  /** To be called with the latest turn whenever the server has told it. */
  readonly follow = (latest: ProjectTurn | null): void => {
    const wasActive = this.isTurnActive
    this.isTurnActive = isTurnActive(latest?.status)
    if (wasActive && !this.isTurnActive && !this.store.getState().error) void this.sendNext()
  }

  readonly add = (message: Omit<PendingProjectMessage, 'id'>): void => {
    const id = `pending-${Date.now()}-${readPending(this.conversationId).length}`
    this.change((items) => [...items, { id, ...message }], { error: undefined })
    toast.success('已加入待发送：本轮结束后自动发出')
    // Its pictures may have gone up for longer than the turn took.
    if (!this.isTurnActive) void this.sendNext()
  }

  /** A text that came too late for its turn waits for the next one, once. */
  readonly addAgain = (receipt: ProjectSteeringReceipt): void => {
    const id = retryId(receipt)
    if (this.store.getState().items.some((item) => item.id === id)) return
    const again = { id, content: receipt.content, attachments: [], skipUserMessage: true }
    this.change((items) => [...items, again])
  }
  readonly remove = (id: string): void =>
    this.change((items) => items.filter((item) => item.id !== id), this.isFirst(id) ? { error: undefined } : {})
  readonly clear = (): void => this.change(() => [], { error: undefined })
  readonly move = (id: string, by: -1 | 1): void =>
    this.change((items) => {
      const from = items.findIndex((item) => item.id === id)
      const [item, other] = [items[from], items[from + by]]
      if (!item || !other) return items
      return items.map((each) => (each === item ? other : each === other ? item : each))
    })
  readonly retry = (): void => {
    this.store.setState({ error: undefined })
    void this.sendNext()
  }

  /** Into the running turn; where none runs it begins one. */
  readonly sendNow = async (id: string): Promise<void> => {
    const item = this.store.getState().items.find((each) => each.id === id)
    if (!item || this.isSending) return
    if (item.attachments.length) {
      toast.error('带附件的消息暂不支持立即插入，将在本轮结束后自动发送')
      return
    }
    await this.inTurn(async () => {
      // Another window has sent it.
      if (!readPending(this.conversationId).some((each) => each.id === id)) return
      this.store.setState({ sendingId: id })
      const { content, skipUserMessage } = item
      try {
        const text = { content, clientId: id, skipUserMessage }
        const delivery = await ProjectConversationApi.steer(this.conversationId, text)
        this.change((items) => items.filter((each) => each.id !== id), { error: undefined })
        toast.success(delivery === 'steered' ? '已提交追加消息' : '已提交新一轮')
      } catch (failure) {
        toast.error(messageOf(failure, '立即发送失败'))
      }
    })
  }

  private async sendNext(): Promise<void> {
    const [next] = this.store.getState().items
    if (this.isSending || !next) return
    await this.inTurn(async () => {
      const [first] = readPending(this.conversationId)
      // Two windows see the same turn end: the other one has sent it.
      if (first?.id !== next.id) return
      this.store.setState({ sendingId: first.id })
      const { id: clientId, content: prompt, attachments, skipUserMessage } = first
      try {
        const { turns } = await ProjectConversationApi.detail(this.conversationId)
        // Something was said on another device.
        if (isTurnActive(pickLatestTurn(turns)?.status)) return
        // It stays here until it has arrived: a window that closes in between loses nothing.
        if (prompt.trim() || attachments.length) await this.feed.say({ prompt, attachments, skipUserMessage, clientId })
        this.change((items) => items.filter(({ id }) => id !== clientId), { error: undefined })
      } catch (failure) {
        appLogger.warnUnlessTransient('[Project] 待发送消息发送失败', failure)
        const error = messageOf(failure, '待发送消息发送失败')
        this.store.setState({ error })
        toast.error(`待发送消息发送失败：${error}`)
      }
    })
  }

  /** One after the other, over all windows. */
  private async inTurn(send: () => Promise<void>): Promise<void> {
    this.isSending = true
    try {
      await runExclusive(`project-queue:${this.conversationId}`, send)
    } finally {
      this.isSending = false
      this.store.setState({ sendingId: undefined })
    }
    await this.feed.refresh()
  }

  private isFirst(id: string): boolean {
    return this.store.getState().items[0]?.id === id
  }

  /** Always from what is stored: another window may have changed it a moment ago. */
  private change(
    edit: (items: readonly PendingProjectMessage[]) => readonly PendingProjectMessage[],
    state: Pick<QueueState, 'error'> = {},
  ): void {
    const items = edit(readPending(this.conversationId))
    // Whoever has signed out leaves nothing on the device.
    if (readAuthSession()) writePending(this.conversationId, items)
    this.store.setState({ ...state, items })
  }
}

import { createStore } from 'zustand/vanilla'
import { appLogger } from '@/core/log/appLogger'
import { AiApi } from '@/services/AiApi'
import { mergeChatMessages } from '../messages/mergeChatMessages'
import { isGreetingId } from '../messages/messageIds'
import { isHistorySessionId, normalizeChatMessages } from '../messages/normalizeChatMessages'
import { failReply } from '../reply/replyText'
import type { ChatMessage, ReplyMessage } from '../types'
import {
  chatHistoryCache,
  dropCachedSessionsWithFiles,
  dropSessionCache,
  type ChatHistoryPage,
} from './chatHistoryCache'
import { readChatSnapshot, writeChatSnapshot } from './chatSnapshots'
import { currentChatUserId } from './currentChatUserId'
import { scrubPrivatizedFiles, type PrivacyChange } from './privacyScrub'
import { buildSessionGreeting, defaultChatGreeting, type ChatSurface } from './sessionGreeting'

const PAGE_SIZE = 20
const SYNC_SIZE = 200
const SNAPSHOT_DELAY_MS = 1_500
const SYNC_OVERLAP_MS = 10_000

interface ChatHistoryState extends ChatHistoryPage {
  isInitializing: boolean
  isLoadingMore: boolean
  loadMoreError: string | null
}

/** Names a conversation: caches, snapshots and running loads go by it. */
export const chatSessionKey = ({ sessionId, scene, diaryContext, goalContext }: ChatSurface): string =>
  sessionId || `scene:${scene ?? ''}:${diaryContext?.id ?? goalContext?.id ?? ''}`

/** From when on to ask for news: a little before the latest message, in case two were written at once. */
export function sinceCursor(messages: readonly ChatMessage[]): string {
  const times = messages.map(({ createdAt }) => Date.parse(createdAt ?? '')).filter((time) => !Number.isNaN(time))
  const latest = Date.now() - SYNC_OVERLAP_MS
  return new Date(Math.min(latest, times.length ? Math.max(...times) : latest)).toISOString()
}

/** What this device alone knows: a page from the server must not wipe it away. */
const isUnsettled = ({ sending, isStreaming, offlineQueued }: ChatMessage): boolean =>
  Boolean(sending || isStreaming || offlineQueued)

/** What was under way when a copy was made is over: nobody will finish it here. */
function settleLeftover(message: ChatMessage): ChatMessage {
  if (message.isStreaming) return failReply(message as ReplyMessage)
  // As the server's page will bring it: long ones are cut from the start, not when the page arrives.
  if (message.type === 'bot' && !message.error) return { ...message, type: 'text' }
  return message.sending && !message.offlineQueued ? { ...message, sending: false, error: true } : message
}

/**
 * The messages of one conversation of one user. It belongs to both for good: an answer that comes
 * late can never show in another chat.
 */
export class ChatHistory {
  readonly key: string
  readonly store = createStore<ChatHistoryState>(() => ({
    messages: [],
    cursor: null,
    hasMore: true,
    isInitializing: true,
    isLoadingMore: false,
    loadMoreError: null,
  }))

  private readonly userId = currentChatUserId()
  private readonly sessionId: string | undefined
  private since = ''
  private isSyncing = false
  private isLoadingFirstPage = false
  private isOpen = false
  /** The first page never came: it is asked for again when the link returns. */
  private hasMissedFirstPage = false
  private snapshotTimer: ReturnType<typeof setTimeout> | undefined

  constructor(private surface: ChatSurface) {
    this.key = chatSessionKey(surface)
    this.sessionId = isHistorySessionId(surface.sessionId) ? surface.sessionId : undefined
    this.store.subscribe((now, before) => {
      const isSame = now.messages === before.messages && now.cursor === before.cursor && now.hasMore === before.hasMore
      if (!isSame) this.scheduleSnapshot()
    })
  }

  /** Shows what is at hand and asks the server for the newest page. */
  async open(surface = this.surface): Promise<void> {
    // The record that a chat is about may have come later than its id.
    this.surface = surface
    this.isOpen = true
    const cached = chatHistoryCache.read(this.userId, this.key)
    if (cached) {
      // What another surface is still sending or receiving comes with the next news.
      this.show({ ...cached, messages: cached.messages.filter((message) => !isUnsettled(message)) })
      return
    }
    this.isLoadingFirstPage = true
    const snapshot = await this.readSnapshot()
    // Whoever looks at the last conversation does not wait for the server.
    if (this.isOpen && snapshot) this.show(snapshot)
    const page = this.isOpen
      ? await chatHistoryCache.load(this.userId, this.key, () => this.loadFirstPage(snapshot))
      : undefined
    this.isLoadingFirstPage = false
    if (page && this.isOpen && this.isStillMine()) this.show(page)
  }

  close(): void {
    this.isOpen = false
    chatHistoryCache.drop(this.userId, this.key)
    if (this.snapshotTimer) void this.writeSnapshot()
  }

  /** For a surface that shows nothing but what is written there. */
  openEmpty(): void {
    this.store.setState({ isInitializing: false, hasMore: false })
  }

  setMessages = (next: ChatMessage[] | ((messages: ChatMessage[]) => ChatMessage[])): void => {
    const { messages } = this.store.getState()
    const changed = typeof next === 'function' ? next(messages) : next
    if (changed !== messages) this.store.setState({ messages: changed })
  }

  loadMore = async (): Promise<void> => {
    const { isLoadingMore, hasMore, cursor } = this.store.getState()
    if (isLoadingMore || !hasMore) return
    this.store.setState({ isLoadingMore: true, loadMoreError: null })
    try {
      const page = await AiApi.getChatHistory({
        sessionId: this.sessionId,
        cursor: cursor ?? undefined,
        limit: PAGE_SIZE,
      })
      const older = await normalizeChatMessages(page.messages)
      if (!this.isStillMine()) return
      if (!older.length) return
      this.setMessages((messages) => mergeChatMessages(messages, older))
      this.store.setState({ cursor: page.nextCursor, hasMore: page.hasMore })
      this.updateCache()
    } catch (failure) {
      appLogger.error('[Chat] Failed to load more messages', { error: String(failure) })
      this.store.setState({ loadMoreError: failure instanceof Error ? failure.message : String(failure) })
    } finally {
      this.store.setState({ isLoadingMore: false })
    }
  }

  /** Brings a message that lies far back into the list, with its surroundings; false when it is gone. */
  loadAround = async (messageId: string): Promise<boolean> => {
    const page = await AiApi.getChatHistoryAround({ messageId, limit: PAGE_SIZE })
    const found = await normalizeChatMessages(page.messages)
    if (!this.isStillMine() || !found.length) return false
    this.setMessages((messages) => mergeChatMessages(messages, found))
    return true
  }

  /** Asks again for a first page that never came. */
  retryFirstPage = async (): Promise<void> => {
    if (!this.hasMissedFirstPage || !this.isOpen) return
    this.hasMissedFirstPage = false
    chatHistoryCache.drop(this.userId, this.key)
    await this.open()
  }

  /** Asks for what has come since; one question at a time. */
  sync = async (): Promise<void> => {
    if (this.hasMissedFirstPage) return this.retryFirstPage()
    if (!this.since || this.isSyncing || this.isLoadingFirstPage) return
    this.isSyncing = true
    try {
      const { messages, nextSince, truncated } = await AiApi.getChatHistorySince({
        since: this.since,
        sessionId: this.sessionId,
        limit: SYNC_SIZE,
      })
      if (truncated) {
        chatHistoryCache.drop(this.userId, this.key)
        appLogger.warn('[Chat] 增量同步批次已达上限，已作废缓存', { count: messages.length })
      }
      const news = await normalizeChatMessages(messages)
      if (!this.isStillMine()) return
      if (news.length) {
        this.setMessages((shown) => mergeChatMessages(shown, news))
        this.updateCache()
      }
      if (nextSince) this.since = nextSince
    } catch (failure) {
      appLogger.warnUnlessTransient('[Chat] 增量同步失败（忽略）', failure)
    } finally {
      this.isSyncing = false
    }
  }

  /**
   * After a turn or a deletion the copies are outdated. The device's one is replaced at once: whoever closes the app
   * now finds the answer again, also without a link.
   */
  refreshCopies = async (): Promise<void> => {
    await dropSessionCache(this.userId, this.key)
    await this.writeSnapshot()
  }

  applyPrivacyChange(change: PrivacyChange): void {
    if (!change.fileIds?.length) return
    this.setMessages((messages) => scrubPrivatizedFiles(messages, change))
    dropCachedSessionsWithFiles(new Set(change.fileIds))
    if (!change.privacy) void this.sync()
  }

  private isStillMine = (): boolean => currentChatUserId() === this.userId

  private show(page: ChatHistoryPage): void {
    const { messages, cursor, hasMore } = page
    // A turn sent while the page was on its way stays where it is.
    const own = this.store.getState().messages.filter((message) => isUnsettled(message))
    const known = new Set(messages.map(({ id }) => id))
    this.store.setState({
      messages: [...messages, ...own.filter(({ id }) => !known.has(id))],
      cursor,
      hasMore,
      isInitializing: false,
    })
    this.since = sinceCursor(messages)
  }

  private async readSnapshot(): Promise<ChatHistoryPage | undefined> {
    if (!this.userId) return undefined
    try {
      const row = await readChatSnapshot(this.key, this.userId)
      return row?.messages.length ? { ...row, messages: row.messages.map(settleLeftover) } : undefined
    } catch (failure) {
      appLogger.warn('[Chat] 读取本地会话快照失败（忽略）', { error: String(failure) })
      return undefined
    }
  }

  private async loadFirstPage(snapshot: ChatHistoryPage | undefined): Promise<ChatHistoryPage> {
    try {
      const answer = await AiApi.getChatHistory({ sessionId: this.sessionId, limit: PAGE_SIZE })
      const messages = await normalizeChatMessages(answer.messages)
      const page = messages.length
        ? { messages, cursor: answer.nextCursor, hasMore: answer.hasMore }
        : { messages: await buildSessionGreeting(this.surface), cursor: null, hasMore: false }
      if (this.isStillMine()) chatHistoryCache.write(this.userId, this.key, page)
      return page
    } catch (failure) {
      appLogger.error('[Chat] Failed to load chat history', { error: String(failure) })
      // Not kept: a failure must not look like an empty conversation for the next five minutes.
      this.hasMissedFirstPage = true
      return snapshot ?? { messages: [defaultChatGreeting()], cursor: null, hasMore: false }
    }
  }

  private updateCache(): void {
    const { messages, cursor, hasMore } = this.store.getState()
    chatHistoryCache.update(this.userId, this.key, { messages, cursor, hasMore })
  }

  private scheduleSnapshot(): void {
    clearTimeout(this.snapshotTimer)
    this.snapshotTimer = setTimeout(() => void this.writeSnapshot(), SNAPSHOT_DELAY_MS)
  }

  private async writeSnapshot(): Promise<void> {
    clearTimeout(this.snapshotTimer)
    this.snapshotTimer = undefined
    const { messages, cursor, hasMore } = this.store.getState()
    const isWorthKeeping = messages.some(({ id }) => !isGreetingId(id))
    if (!this.userId || !this.isStillMine() || !isWorthKeeping) return
    try {
      await writeChatSnapshot({ key: this.key, userId: this.userId, messages, cursor, hasMore, updatedAt: new Date() })
    } catch (failure) {
      appLogger.warn('[Chat] 写入本地会话快照失败（忽略）', { error: String(failure) })
    }
  }
}

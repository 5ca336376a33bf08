import { createStore } from 'zustand/vanilla'
import { appLogger } from '@/core/log/appLogger'
import { inTime } from '@/localdata/inTime'
import { AiApi } from '@/services/AiApi'
import { appendNewChatMessages, mergeChatMessages } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId, isGreetingId, rowKeyOf } from '../messages/messageIds'
import { isHistorySessionId, normalizeChatMessages } from '../messages/normalizeChatMessages'
import { noteChoices } from '../messages/uiBlockStore'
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
import { buildSessionGreeting, type ChatSurface } from './sessionGreeting'

const PAGE_SIZE = 20
const SYNC_SIZE = 200
/** So many messages of a conversation the device keeps. */
const MAX_STORED = 500
const SNAPSHOT_DELAY_MS = 1_500
const SYNC_OVERLAP_MS = 10_000

interface ChatHistoryState extends ChatHistoryPage {
  isInitializing: boolean
  isLoadingMore: boolean
  /** The next older page did not come. */
  hasMissedOlder: boolean
  /** The newest page did not come: the conversation may be long or empty. */
  hasMissedFirstPage: boolean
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

/**
 * A question that failed is nowhere but here. A recording is not among them: its sound does not outlive the page, and
 * those that wait have a queue of their own.
 */
const isFailedQuestion = ({ id, role, type, error }: ChatMessage): boolean =>
  role === 'user' && type !== 'voice' && Boolean(error) && isClientOnlyMessageId(id)

/** An answer that was stopped or broke off: until the server's copy of it comes, these are its only words. */
const isBrokenReply = ({ id, role, type, content, error }: ChatMessage): boolean =>
  role === 'assistant' && type === 'bot' && Boolean(error && content?.trim()) && isClientOnlyMessageId(id)

/** A message that was under way when the copy was made has ended with its page. */
function settleLeftover(message: ChatMessage): ChatMessage {
  if (message.isStreaming) return { ...failReply(message as ReplyMessage), isCutOff: true }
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
    hasMissedOlder: false,
    hasMissedFirstPage: false,
  }))

  private readonly userId = currentChatUserId()
  private readonly sessionId: string | undefined
  private since = ''
  private syncing: Promise<void> | undefined
  private isLoadingFirstPage = false
  private isOpen = false
  private opening: Promise<void> | undefined
  /** The device's copy before what is shown. */
  private older: ChatMessage[] = []
  /** Ids of what came from the server or from a copy. Everything else was written here. */
  private copied = new Set<string>()
  /** Questions of the copy that were on their way when it was made. If they never arrived, they are back as drafts. */
  private leftover = new Set<string>()
  private snapshotTimer: ReturnType<typeof setTimeout> | undefined

  /** An answer that was on its way while they were deleted may still bring them. */
  private readonly deleted = new Set<string>()
  /** Messages that have lost files to the private space. */
  private readonly bereft = new Set<string>()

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
    this.opening = this.load()
    await this.opening
  }

  private async load(): Promise<void> {
    const cached = chatHistoryCache.read(this.userId, this.key)
    if (cached) {
      // What another surface is still sending or receiving comes with the next news.
      this.show({ ...cached, messages: cached.messages.filter((message) => !isUnsettled(message)) })
      return
    }
    this.isLoadingFirstPage = true
    const reading = this.readSnapshot()
    const stored = await inTime(reading)
    // Questions that never arrived stand in the copy only, which is soon written over.
    if (!stored) void reading.then((late) => this.isStillMine() && this.addUnsent(late?.messages ?? []))
    // The last conversation shows without waiting for the server. Messages on view already are newer than the copy.
    if (this.isOpen && stored && this.store.getState().isInitializing) this.showStored(stored)
    const page = this.isOpen
      ? await chatHistoryCache.load(this.userId, this.key, () => this.loadFirstPage())
      : undefined
    this.isLoadingFirstPage = false
    if (!this.isOpen || !this.isStillMine()) return
    this.store.setState({ hasMissedFirstPage: !page })
    if (page) this.show(page)
    // A greeting would pass for an empty conversation.
    else if (this.store.getState().isInitializing)
      this.store.setState({ hasMore: true, hasMissedOlder: true, isInitializing: false })
  }

  private addUnsent(messages: readonly ChatMessage[]): void {
    const unsent = messages.filter((message) => isFailedQuestion(message) && !this.leftover.has(message.id))
    if (unsent.length) this.setMessages((shown) => mergeChatMessages(shown, unsent))
  }

  close(): void {
    this.isOpen = false
    // At the next visit these are a copy like any other.
    this.copied = new Set(this.store.getState().messages.map(({ id }) => id))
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

  removeMessages = (ids: readonly string[]): void => {
    ids.forEach((id) => this.deleted.add(id))
    this.setMessages(this.withoutDeleted)
  }

  private withoutDeleted = (messages: ChatMessage[]): ChatMessage[] =>
    messages.filter(({ id }) => !this.deleted.has(id))

  loadMore = async (): Promise<void> => {
    const { isLoadingMore, hasMore } = this.store.getState()
    if (isLoadingMore || !hasMore) return
    // Without a server the device's copy goes on.
    if (this.store.getState().hasMissedFirstPage && this.showOlderStored()) return
    this.store.setState({ isLoadingMore: true })
    try {
      await this.loadOlderPage()
      this.store.setState({ hasMissedOlder: false })
    } catch (failure) {
      if (this.showOlderStored()) return
      appLogger.error('[Chat] Failed to load more messages', { error: String(failure) })
      this.store.setState({ hasMissedOlder: true })
    } finally {
      this.store.setState({ isLoadingMore: false })
    }
  }

  /** Brings a message that lies far back into the list, with its surroundings; false when it is gone. */
  loadAround = async (messageId: string): Promise<boolean> => {
    // The first page decides what stays of the device's copy: what is found must not come before it.
    await this.opening
    const page = await AiApi.getChatHistoryAround({ messageId, limit: PAGE_SIZE })
    const found = await normalizeChatMessages(page.messages)
    if (!this.isStillMine() || !found.length) return false
    this.receive(found)
    return true
  }

  /** Fetches the newest page anew: something was written into the conversation besides it. */
  refresh = async (failureLog: string): Promise<void> => {
    chatHistoryCache.drop(this.userId, this.key)
    try {
      const page = await AiApi.getChatHistory({ sessionId: this.sessionId, limit: PAGE_SIZE })
      const newest = await normalizeChatMessages(page.messages)
      if (this.isStillMine()) this.receive(newest)
    } catch (failure) {
      appLogger.warn(failureLog, { error: String(failure) })
    }
  }

  /** Asks again for a first page that never came. */
  retryFirstPage = async (): Promise<void> => {
    if (!this.store.getState().hasMissedFirstPage || !this.isOpen || this.isLoadingFirstPage) return
    chatHistoryCache.drop(this.userId, this.key)
    await this.open()
  }

  /** Asks for what has come since; one question at a time. */
  sync = (): Promise<void> => {
    this.syncing ??= this.askForNews().finally(() => {
      this.syncing = undefined
    })
    return this.syncing
  }

  /** Asks for the news of this moment: a request under way may have been sent too early. */
  catchUp = async (): Promise<void> => {
    await this.syncing
    await this.sync()
  }

  private async askForNews(): Promise<void> {
    if (this.store.getState().hasMissedFirstPage) return this.retryFirstPage()
    if (!this.since || this.isLoadingFirstPage) return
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
        this.receive(news)
        this.updateCache()
      }
      if (nextSince) this.since = nextSince
    } catch (failure) {
      appLogger.warnUnlessTransient('[Chat] 增量同步失败（忽略）', failure)
    }
  }

  /**
   * After a turn or a deletion the copies are outdated. The device's one is replaced at once: if the app is
   * closed now, the answer is there again at the next start, also without a link.
   */
  refreshCopies = async (): Promise<void> => {
    await dropSessionCache(this.userId, this.key)
    await this.writeSnapshot()
  }

  applyPrivacyChange(change: PrivacyChange): void {
    if (!change.fileIds?.length) return
    const before = this.store.getState().messages
    this.setMessages((messages) => scrubPrivatizedFiles(messages, change))
    this.older = scrubPrivatizedFiles(this.older, change)
    dropCachedSessionsWithFiles(new Set(change.fileIds))
    if (change.isDeleted) return
    if (!change.privacy) return void this.bringFilesBack(before)
    const { messages } = this.store.getState()
    messages.forEach((message, at) => message !== before[at] && this.bereft.add(message.id))
  }

  /** Files came out of the private space: the server says again which messages show them. */
  private async bringFilesBack(messages: readonly ChatMessage[]): Promise<void> {
    const bereft = messages.filter(({ id, privacyLocked }) => privacyLocked || this.bereft.has(id))
    for (const { id } of bereft)
      await this.loadAround(id).catch((failure: unknown) =>
        appLogger.warnUnlessTransient('[Chat] 恢复移出隐私空间的文件失败（忽略）', failure),
      )
  }

  /** Brings what the server has sent into the list. */
  private receive(incoming: ChatMessage[]): void {
    const messages = this.withoutDeleted(incoming)
    messages.forEach(({ id }) => this.copied.add(id))
    this.setMessages((shown) => mergeChatMessages(shown, messages))
    noteChoices(this.store.getState().messages)
  }

  private isStillMine = (): boolean => currentChatUserId() === this.userId

  /** Takes over the server's newest page. Older messages that are being read stay. */
  private show({ messages: incoming, cursor, hasMore }: ChatHistoryPage): void {
    const page = this.withoutDeleted(incoming)
    const shown = this.store.getState().messages
    const inPage = new Set(page.map(({ id }) => id))
    const isConnected = shown.some(({ id }) => inPage.has(id))
    if (!isConnected) this.older = []
    const start = page[0]?.createdAt ?? ''
    const isKept = (message: ChatMessage): boolean => {
      const { id, createdAt = '' } = message
      // It only stood in for the page.
      if (isGreetingId(id)) return inPage.has(id)
      // What was written here meanwhile may be younger than the page. A copy that the page lacks was deleted elsewhere.
      if (inPage.has(id) || !this.copied.has(id) || isUnsettled(message)) return true
      if (isFailedQuestion(message) && !this.leftover.has(id)) return true
      return isConnected && createdAt < start
    }
    let hasQuestion = false
    const kept = shown.filter((message) => {
      const isStaying = isKept(message) || (hasQuestion && isBrokenReply(message))
      if (message.role === 'user') hasQuestion = isStaying
      return isStaying
    })
    const merged = mergeChatMessages(kept, page)
    const standing = new Set(kept.map(rowKeyOf))
    const lastKnown = merged.map((each) => inPage.has(each.id) && standing.has(rowKeyOf(each))).lastIndexOf(true)
    // It stands behind the page, however wrong the device's clock is. What began a long turn is older than a short page.
    const newer = new Set(merged.filter(({ id }, at) => at > lastKnown && !inPage.has(id) && !this.copied.has(id)))
    const messages = [...merged.filter((message) => !newer.has(message)), ...newer]
    this.store.setState({ messages, cursor, hasMore, isInitializing: false, hasMissedOlder: false })
    this.since = sinceCursor(page)
  }

  /** The last messages of the device's copy. The others are drawn when the list is scrolled there. */
  private showStored({ messages, cursor, hasMore }: ChatHistoryPage): void {
    const own = this.store.getState().messages
    const recent = messages.slice(-PAGE_SIZE)
    this.older = messages.slice(0, -PAGE_SIZE)
    this.copied = new Set(recent.map(({ id }) => id))
    this.store.setState({
      messages: appendNewChatMessages(recent, own),
      cursor,
      hasMore: hasMore || this.older.length > 0,
      isInitializing: false,
    })
    this.since = sinceCursor(recent)
  }

  /** False when the device has no older ones. */
  private showOlderStored(): boolean {
    const { messages } = this.store.getState()
    const older = this.storedBefore(messages)
    if (!older.length) return false
    const next = older.slice(-PAGE_SIZE)
    next.forEach(({ id }) => this.copied.add(id))
    this.older = older.slice(0, -PAGE_SIZE)
    this.store.setState({ messages: [...next, ...messages] })
    return true
  }

  private storedBefore(messages: readonly ChatMessage[]): ChatMessage[] {
    const known = new Set(messages.map(({ id }) => id))
    const start = messages.find(({ createdAt }) => createdAt)?.createdAt ?? ''
    return this.older.filter(({ id, createdAt = '' }) => !known.has(id) && createdAt <= start)
  }

  private async loadOlderPage(): Promise<void> {
    let hasNew = false
    // Pages that stand there already, from the device's copy, would leave the reader at the upper edge.
    while (!hasNew && this.store.getState().hasMore) {
      const { cursor } = this.store.getState()
      const page = await AiApi.getChatHistory({
        sessionId: this.sessionId,
        cursor: cursor ?? undefined,
        limit: PAGE_SIZE,
      })
      const older = await normalizeChatMessages(page.messages)
      if (!this.isStillMine() || !older.length) return
      const known = new Set(this.store.getState().messages.map(({ id }) => id))
      hasNew = older.some(({ id }) => !known.has(id))
      this.receive(older)
      this.store.setState({ cursor: page.nextCursor, hasMore: page.hasMore })
      this.updateCache()
    }
  }

  private async readSnapshot(): Promise<ChatHistoryPage | undefined> {
    if (!this.userId) return undefined
    try {
      const row = await readChatSnapshot(this.key, this.userId)
      this.leftover = new Set(row?.messages.filter(({ sending }) => sending).map(({ id }) => id))
      return row?.messages.length ? { ...row, messages: row.messages.map(settleLeftover) } : undefined
    } catch (failure) {
      appLogger.warn('[Chat] 读取本地会话快照失败（忽略）', { error: String(failure) })
      return undefined
    }
  }

  /** Nothing when the server does not answer: a failure must not look like an empty conversation. */
  private async loadFirstPage(): Promise<ChatHistoryPage | undefined> {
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
      return undefined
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
    const { messages: shown, cursor, hasMore } = this.store.getState()
    const messages = [...this.storedBefore(shown), ...shown].slice(-MAX_STORED)
    const isWorthKeeping = messages.some(({ id }) => !isGreetingId(id))
    if (!this.userId || !this.isStillMine() || !isWorthKeeping) return
    try {
      await writeChatSnapshot({ key: this.key, userId: this.userId, messages, cursor, hasMore, updatedAt: new Date() })
    } catch (failure) {
      appLogger.warn('[Chat] 写入本地会话快照失败（忽略）', { error: String(failure) })
    }
  }
}

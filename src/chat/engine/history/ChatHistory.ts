import { createStore } from 'zustand/vanilla'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { inTime } from '@/localdata/inTime'
import { AiApi } from '@/services/AiApi'
import { appendNewChatMessages, mergeChatMessages } from '../messages/mergeChatMessages'
import { isHistorySessionId, normalizeChatMessages } from '../messages/normalizeChatMessages'
import { noteChoices } from '../messages/uiBlockStore'
import type { ChatMessage } from '../types'
import {
  chatHistoryCache,
  dropCachedSessionsWithFiles,
  dropSessionCache,
  type ChatHistoryPage,
} from './chatHistoryCache'
import { currentChatUserId } from './currentChatUserId'
import { PAGE_SIZE, readAround, readFirstPage, readPage } from './historyPages'
import {
  allMessages,
  isFromServer,
  isShared,
  unreachedOf,
  withChange,
  withOlderPage,
  withPage,
  type HistoryStretches,
} from './historyStretches'
import { isOnlyHere, isUnsettled, putBack, sinceCursor, withNewestPage } from './newestPage'
import { scrubPrivatizedFiles, type PrivacyChange } from './privacyScrub'
import type { ChatSurface } from './sessionGreeting'
import { StoredHistory } from './StoredHistory'

const SYNC_SIZE = 200

interface ChatHistoryState extends HistoryStretches {
  isInitializing: boolean
  isLoadingMore: boolean
  /** What follows on what was found is on its way. */
  isReadingOn: boolean
  /** The next older page did not come. */
  hasMissedOlder: boolean
  /** The newest page did not come: the conversation may be long or empty. */
  hasMissedFirstPage: boolean
}

/** Names a conversation: caches, snapshots and running loads go by it. */
export const chatSessionKey = ({ sessionId, scene, diaryContext, goalContext }: ChatSurface): string =>
  sessionId || `scene:${scene ?? ''}:${diaryContext?.id ?? goalContext?.id ?? ''}`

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
    found: undefined,
    isInitializing: true,
    isLoadingMore: false,
    isReadingOn: false,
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
  /** Ids of what came from the server or from a copy. Everything else was written here. */
  private copied = new Set<string>()
  private readonly stored: StoredHistory

  /** An answer that was on its way while they were deleted may still bring them. */
  private readonly deleted = new Set<string>()
  /** Messages that have lost files to the private space. */
  private readonly bereft = new Set<string>()

  constructor(private surface: ChatSurface) {
    this.key = chatSessionKey(surface)
    this.sessionId = isHistorySessionId(surface.sessionId) ? surface.sessionId : undefined
    this.stored = new StoredHistory(this.key, this.userId)
    this.store.subscribe((now, before) => {
      const isSame = now.messages === before.messages && now.cursor === before.cursor && now.hasMore === before.hasMore
      if (!isSame) this.stored.writeSoon(now)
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
    const reading = this.stored.read()
    const stored = await inTime(reading)
    if (!stored) void reading.then((late) => late && this.isStillMine() && this.takeLateCopy(late))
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

  /** From a device that was busy. The server's page may stand there already, or have failed. */
  private takeLateCopy(copy: ChatHistoryPage): void {
    if (!this.since) return this.showStored(copy)
    // What never reached the server stands in the copy only, which is soon written over.
    const copied = new Set(copy.messages.map(({ id }) => id))
    const { messages } = this.store.getState()
    const whole = withNewestPage(copy.messages, messages, copied, this.stored.leftover)
    const own = whole.filter((message) => copied.has(message.id) && isOnlyHere(message))
    if (own.length) this.setMessages((shown) => own.reduce((list, each) => putBack(list, each, whole), shown))
  }

  close(): void {
    this.isOpen = false
    // At the next visit these are a copy like any other.
    this.copied = new Set(allMessages(this.store.getState()).map(({ id }) => id))
    chatHistoryCache.drop(this.userId, this.key)
    void this.stored.writeNow()
  }

  /** For a surface that shows nothing but what is written there. */
  openEmpty(): void {
    this.store.setState({ isInitializing: false, hasMore: false })
  }

  setMessages = (change: (messages: ChatMessage[]) => ChatMessage[]): void =>
    this.store.setState((state) => withChange(state, change))

  removeMessages = (ids: readonly string[]): void => {
    ids.forEach((id) => this.deleted.add(id))
    this.setMessages(this.withoutDeleted)
  }

  private withoutDeleted = (messages: ChatMessage[]): ChatMessage[] =>
    messages.filter(({ id }) => !this.deleted.has(id))

  loadMore = async (): Promise<void> => {
    const { isLoadingMore, found, hasMissedFirstPage } = this.store.getState()
    if (isLoadingMore || !this.shown().hasMore) return
    // Without a server, or before it answers, the device's copy goes on.
    if (!found && (hasMissedFirstPage || this.isLoadingFirstPage) && this.showOlderStored()) return
    this.store.setState({ isLoadingMore: true })
    try {
      // Only the newest page tells whether what stands here reaches up to it.
      if (hasMissedFirstPage) await this.retryFirstPage()
      await this.opening
      await this.loadOlderPage()
      this.store.setState({ hasMissedOlder: false })
    } catch (failure) {
      if (!found && this.showOlderStored()) return
      appLogger.error('[Chat] Failed to load more messages', { error: String(failure) })
      this.store.setState({ hasMissedOlder: true })
    } finally {
      this.store.setState({ isLoadingMore: false })
    }
  }

  /** Brings a message that lies far back into view, with its surroundings; false when it is gone. */
  loadAround = async (messageId: string): Promise<boolean> => {
    await this.opening
    try {
      const page = await readAround(messageId)
      if (!this.isStillMine() || !page.messages.length) return false
      this.take(page)
      return true
    } catch (failure) {
      if (isNotFound(failure) || !this.showFromDevice(messageId)) throw failure
      return true
    }
  }

  /** Goes on below what was found far back. */
  readOn = async (): Promise<void> => {
    const last = this.store.getState().found?.messages.at(-1)
    if (!last || this.store.getState().isReadingOn) return
    this.store.setState({ isReadingOn: true })
    try {
      const page = await readAround(last.id, 2 * PAGE_SIZE).catch((failure: unknown) => {
        if (!isNotFound(failure)) throw failure
      })
      if (!this.isStillMine()) return
      // Deleted elsewhere: the one before it leads on.
      if (!page?.messages.length) this.removeMessages([last.id])
      // Meanwhile the reader may have gone elsewhere.
      else if (isShared(this.store.getState().found?.messages ?? [], [last])) this.take(page)
    } catch (failure) {
      appLogger.warnUnlessTransient('[Chat] Failed to load later messages', failure)
    } finally {
      this.store.setState({ isReadingOn: false })
    }
  }

  /** Back to the end of the conversation. */
  leaveFound = (): void => this.store.setState({ found: undefined })

  private shown(): ChatHistoryPage {
    const state = this.store.getState()
    return state.found ?? state
  }

  private take(page: ChatHistoryPage): void {
    const messages = this.accept(page.messages)
    this.store.setState((state) => withPage(state, { ...page, messages }))
    noteChoices(allMessages(this.store.getState()))
    this.updateCache()
  }

  /** Fetches the newest page anew: something was written into the conversation besides it. */
  refresh = async (failureLog: string): Promise<void> => {
    chatHistoryCache.drop(this.userId, this.key)
    try {
      const page = await readPage(this.sessionId)
      if (!this.isStillMine()) return
      // So much may have been said that the page doesn't reach down to what is known.
      const isConnected = !page.messages.length || isShared(this.store.getState().messages, page.messages)
      if (isConnected) this.receive(page.messages)
      else this.show(page)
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
      const news = await this.withoutUnreached(await normalizeChatMessages(messages))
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

  /** What another device wrote without a link is old and new at once: it stands in the newest page. */
  private async withoutUnreached(news: ChatMessage[]): Promise<ChatMessage[]> {
    const unreached = new Set(unreachedOf(this.store.getState(), news))
    if (!unreached.size) return news
    const { messages } = await readPage(this.sessionId)
    return news.filter((message) => !unreached.has(message) || isShared(messages, [message]))
  }

  /**
   * After a turn or a deletion the copies are outdated. The device's one is replaced at once: if the app is
   * closed now, the answer is there again at the next start, also without a link.
   */
  refreshCopies = async (): Promise<void> => {
    await dropSessionCache(this.userId, this.key)
    await this.stored.write(this.store.getState())
  }

  applyPrivacyChange(change: PrivacyChange): void {
    if (!change.fileIds?.length) return
    const before = allMessages(this.store.getState())
    this.setMessages((messages) => scrubPrivatizedFiles(messages, change))
    this.stored.scrub(change)
    dropCachedSessionsWithFiles(new Set(change.fileIds))
    if (change.isDeleted) return
    if (!change.privacy) return void this.bringFilesBack(before)
    const messages = allMessages(this.store.getState())
    messages.forEach((message, at) => message !== before[at] && this.bereft.add(message.id))
  }

  /** Files came out of the private space: the server says again which messages show them. */
  private async bringFilesBack(messages: readonly ChatMessage[]): Promise<void> {
    const bereft = messages.filter(({ id, privacyLocked }) => privacyLocked || this.bereft.has(id))
    for (const { id } of bereft)
      try {
        const { messages: around } = await readAround(id)
        const shown = allMessages(this.store.getState())
        this.receive(around.filter((message) => isShared(shown, [message])))
      } catch (failure) {
        appLogger.warnUnlessTransient('[Chat] 恢复移出隐私空间的文件失败（忽略）', failure)
      }
  }

  /** Brings what the server has sent into the list. */
  private receive(incoming: ChatMessage[]): void {
    const messages = this.accept(incoming)
    this.setMessages((shown) => mergeChatMessages(shown, messages))
    noteChoices(allMessages(this.store.getState()))
  }

  private accept(incoming: ChatMessage[]): ChatMessage[] {
    const messages = this.withoutDeleted(incoming)
    messages.forEach(({ id }) => this.copied.add(id))
    return messages
  }

  private isStillMine = (): boolean => currentChatUserId() === this.userId

  /** Takes over the server's newest page. Older messages that are being read stay. */
  private show({ messages: incoming, cursor, hasMore }: ChatHistoryPage): void {
    const page = this.withoutDeleted(incoming)
    const { messages: shown, cursor: olderCursor } = this.store.getState()
    const isConnected = isShared(shown, page)
    if (!isConnected) this.stored.forgetOlder()
    const first = shown.find(isFromServer)
    const isLonger = isConnected && first && !isShared([first], page)
    this.store.setState({
      messages: withNewestPage(shown, page, this.copied, this.stored.leftover, hasMore),
      // Who has read further up goes on from there.
      ...((!isLonger || !olderCursor) && { cursor, hasMore }),
      isInitializing: false,
      hasMissedOlder: false,
    })
    this.since = sinceCursor(page)
  }

  /** The last messages of the device's copy. The others are drawn when the list is scrolled there. */
  private showStored({ messages, hasMore }: ChatHistoryPage): void {
    const own = this.store.getState().messages
    const recent = this.stored.open(messages, PAGE_SIZE)
    this.copied = new Set(recent.map(({ id }) => id))
    this.store.setState({
      messages: appendNewChatMessages(recent, own),
      // That of the copy belongs to its beginning, which isn't shown.
      cursor: null,
      hasMore: hasMore || messages.length > recent.length,
      isInitializing: false,
      hasMissedOlder: false,
    })
    this.since = sinceCursor(recent)
  }

  /** False when the device has no older ones. */
  private showOlderStored(): boolean {
    const { messages } = this.store.getState()
    const older = this.stored.takeBefore(messages, PAGE_SIZE)
    older.forEach(({ id }) => this.copied.add(id))
    if (older.length) this.store.setState({ messages: [...older, ...messages] })
    return older.length > 0
  }

  /** False when the device doesn't have this message. */
  private showFromDevice(messageId: string): boolean {
    const isThere = () => allMessages(this.store.getState()).some(({ id }) => id === messageId)
    const isStored = this.stored.before(this.store.getState().messages).some(({ id }) => id === messageId)
    if (!isThere() && !isStored) return false
    while (!isThere() && this.showOlderStored());
    if (!this.shown().messages.some(({ id }) => id === messageId)) this.leaveFound()
    return true
  }

  private async loadOlderPage(): Promise<void> {
    let hasNew = false
    // Pages that stand there already, from the device's copy, would leave the reader at the upper edge.
    while (!hasNew && this.shown().hasMore) {
      const { cursor } = this.shown()
      const page = await readPage(this.sessionId, cursor)
      // Meanwhile a search may have led elsewhere.
      if (!this.isStillMine() || !page.messages.length || this.shown().cursor !== cursor) return
      const { length } = this.shown().messages
      const messages = this.accept(page.messages)
      this.store.setState((state) => withOlderPage(state, { ...page, messages }))
      hasNew = this.shown().messages.length > length
      noteChoices(this.shown().messages)
      this.updateCache()
    }
  }

  /** Nothing when the server does not answer: a failure must not look like an empty conversation. */
  private async loadFirstPage(): Promise<ChatHistoryPage | undefined> {
    try {
      const page = await readFirstPage(this.sessionId, this.surface)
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
}

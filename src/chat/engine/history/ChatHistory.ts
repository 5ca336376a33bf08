import { createStore } from 'zustand/vanilla'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { AiApi } from '@/services/AiApi'
import { forgetQuotesOf } from '../attachments/draftAttachments'
import type { ChatCardData } from '../cards/types'
import { appendNewChatMessages, mergeChatMessages } from '../messages/mergeChatMessages'
import { isHistorySessionId, normalizeChatMessages } from '../messages/normalizeChatMessages'
import { restoreChoices } from '../messages/uiBlockStore'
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
  hasCommonMessages,
  messagesOfUnloadedPages,
  withChange,
  withOlderPage,
  withPage,
  type HistoryParts,
} from './historyParts'
import { isLocalOnlyMessage, isUnsettled, putBack, sinceCursor, withNewestPage } from './newestPage'
import { scrubPrivatizedFiles, type PrivacyChange } from './privacyScrub'
import type { ChatSurface } from './sessionGreeting'
import { StoredHistory } from './StoredHistory'

const SYNC_SIZE = 200

interface ChatHistoryState extends HistoryParts {
  isInitializing: boolean
  isLoadingMore: boolean
  /** The messages after the `found` part are being loaded. */
  isLoadingNewer: boolean
  /** The request for the next older page has failed. */
  hasMissedOlder: boolean
  /** The request for the newest page has failed, so it is unknown whether the conversation has messages. */
  hasMissedFirstPage: boolean
}

/** Returns the key of a conversation for caches, snapshots and running requests. */
export const chatSessionKey = ({ sessionId, scene, diaryContext, goalContext }: ChatSurface): string =>
  sessionId || `scene:${scene ?? ''}:${diaryContext?.id ?? goalContext?.id ?? ''}`

/**
 * The messages of one conversation of one user. An instance never changes to another user or conversation, so a late
 * response can't appear in the wrong chat.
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
    isLoadingNewer: false,
    hasMissedOlder: false,
    hasMissedFirstPage: false,
  }))

  private readonly userId = currentChatUserId()
  private readonly sessionId: string | undefined
  private since = ''
  private syncing: Promise<readonly ChatCardData[]> | undefined
  private isLoadingFirstPage = false
  private isOpen = false
  private opening: Promise<void> | undefined
  /** Ids of the messages that came from the server or from a cached copy. All others were written on this page. */
  private copied = new Set<string>()
  private readonly stored: StoredHistory

  /** Ids of deleted messages. A request that was already running at the deletion may still return them. */
  private readonly deleted = new Set<string>()
  /** Ids of messages from which files were removed, because the user has moved these files into the private vault. */
  private readonly scrubbed = new Set<string>()

  constructor(private surface: ChatSurface) {
    this.key = chatSessionKey(surface)
    this.sessionId = isHistorySessionId(surface.sessionId) ? surface.sessionId : undefined
    this.stored = new StoredHistory(this.key, this.userId)
    this.store.subscribe((now, before) => {
      const isSame = now.messages === before.messages && now.cursor === before.cursor && now.hasMore === before.hasMore
      if (!isSame) this.stored.writeSoon(now)
    })
  }

  /** Shows the cached messages and loads the newest page from the server. */
  async open(surface = this.surface): Promise<void> {
    // `surface` may now have the record that the chat is about, if it was loaded after this object was created.
    this.surface = surface
    this.isOpen = true
    this.opening = this.load()
    await this.opening
  }

  private async load(): Promise<void> {
    const cached = chatHistoryCache.read(this.userId, this.key)
    if (cached) {
      // Messages that another view is still sending or receiving are left out. The next sync brings them.
      this.show({ ...cached, messages: cached.messages.filter((message) => !isUnsettled(message)) })
      return
    }
    this.isLoadingFirstPage = true
    const reading = this.stored.read()
    const stored = await withDatabaseTimeout(reading)
    if (!stored) void reading.then((late) => late && this.isSameUser() && this.takeLateCopy(late))
    // Show the stored copy without waiting for the server, unless newer messages are already shown.
    if (this.isOpen && stored && this.store.getState().isInitializing) this.showStored(stored)
    const page = this.isOpen
      ? await chatHistoryCache.load(this.userId, this.key, () => this.loadFirstPage())
      : undefined
    this.isLoadingFirstPage = false
    if (!this.isOpen || !this.isSameUser()) return
    this.store.setState({ hasMissedFirstPage: !page })
    if (page) this.show(page)
    // The request has failed. A greeting would look as if the conversation were empty, so none is shown.
    else if (this.store.getState().isInitializing)
      this.store.setState({ hasMore: true, hasMissedOlder: true, isInitializing: false })
  }

  /**
   * Called when the device's copy of the conversation was read so slowly that the chat has opened without it. The
   * messages from the server may already be shown.
   */
  private takeLateCopy(copy: ChatHistoryPage): void {
    if (!this.since) return this.showStored(copy)
    // Messages that never reached the server exist only in this copy, which will soon be overwritten. So they are added
    // to the list.
    const copied = new Set(copy.messages.map(({ id }) => id))
    const { messages } = this.store.getState()
    const whole = withNewestPage(copy.messages, messages, copied, this.stored.leftover)
    const own = whole.filter((message) => copied.has(message.id) && isLocalOnlyMessage(message))
    if (own.length) this.setMessages((shown) => own.reduce((list, each) => putBack(list, each, whole), shown))
  }

  close(): void {
    this.isOpen = false
    // Another device may delete some of these messages before the conversation is opened again. `withNewestPage` then
    // removes them only if they are in `copied`.
    this.copied = new Set(allMessages(this.store.getState()).map(({ id }) => id))
    chatHistoryCache.drop(this.userId, this.key)
    void this.stored.writeNow()
  }

  /** Called instead of `open` by pages that show no conversation. Loads nothing. */
  openEmpty(): void {
    this.store.setState({ isInitializing: false, hasMore: false })
  }

  setMessages = (change: (messages: ChatMessage[]) => ChatMessage[]): void =>
    this.store.setState((state) => withChange(state, change))

  removeMessages = (ids: readonly string[]): void => {
    ids.forEach((id) => this.deleted.add(id))
    this.setMessages(this.withoutDeleted)
    forgetQuotesOf(ids)
  }

  private withoutDeleted = (messages: ChatMessage[]): ChatMessage[] =>
    messages.filter(({ id }) => !this.deleted.has(id))

  loadMore = async (): Promise<void> => {
    const { isLoadingMore, found, hasMissedFirstPage } = this.store.getState()
    if (isLoadingMore || !this.shown().hasMore) return
    // While the server is unreachable or hasn't responded yet, older messages come from the stored copy.
    if (!found && (hasMissedFirstPage || this.isLoadingFirstPage) && this.showOlderStored()) return
    this.store.setState({ isLoadingMore: true })
    try {
      // Load the newest page first, because its response has the cursor for the next older page.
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

  /** Loads an old message and its neighbours and shows them. Rejects if the message no longer exists. */
  loadAround = async (messageId: string): Promise<boolean> => {
    await this.opening
    try {
      const page = await readAround(messageId)
      if (!this.isSameUser() || !page.messages.length) return false
      this.take(page)
      return true
    } catch (failure) {
      if (isNotFound(failure) || !this.showFromDevice(messageId)) throw failure
      return true
    }
  }

  /** Loads the messages after the `found` part. */
  loadNewer = async (): Promise<void> => {
    const last = this.store.getState().found?.messages.at(-1)
    if (!last || this.store.getState().isLoadingNewer) return
    this.store.setState({ isLoadingNewer: true })
    try {
      const page = await readAround(last.id, 2 * PAGE_SIZE).catch((failure: unknown) => {
        if (!isNotFound(failure)) throw failure
      })
      if (!this.isSameUser()) return
      // The last message was deleted on another device. The next call starts from the one before it.
      if (!page?.messages.length) this.removeMessages([last.id])
      // Ignores the page if the user has left the `found` part during the request.
      else if (hasCommonMessages(this.store.getState().found?.messages ?? [], [last])) this.take(page)
    } catch (failure) {
      appLogger.warnUnlessTransient('[Chat] Failed to load later messages', failure)
    } finally {
      this.store.setState({ isLoadingNewer: false })
    }
  }

  /** Returns to the newest messages. */
  leaveFound = (): void => this.store.setState({ found: undefined })

  private shown(): ChatHistoryPage {
    const state = this.store.getState()
    return state.found ?? state
  }

  private take(page: ChatHistoryPage): void {
    const messages = this.accept(page.messages)
    this.store.setState((state) => withPage(state, { ...page, messages }))
    restoreChoices(allMessages(this.store.getState()))
    this.updateCache()
  }

  /** Reloads the newest page, after something outside this chat, such as a call, has added messages. */
  refresh = async (failureLog: string): Promise<void> => {
    chatHistoryCache.drop(this.userId, this.key)
    try {
      const page = await readPage(this.sessionId)
      if (!this.isSameUser()) return
      // If there are more new messages than one page contains, the page doesn't overlap with the known messages, and
      // replaces them.
      const isConnected = !page.messages.length || hasCommonMessages(this.store.getState().messages, page.messages)
      if (isConnected) this.receive(page.messages)
      else this.show(page)
    } catch (failure) {
      appLogger.warn(failureLog, { error: String(failure) })
    }
  }

  /** Repeats the request for the first page if it has failed. */
  retryFirstPage = async (): Promise<void> => {
    if (!this.store.getState().hasMissedFirstPage || !this.isOpen || this.isLoadingFirstPage) return
    chatHistoryCache.drop(this.userId, this.key)
    await this.open()
  }

  /**
   * Loads the messages that are new or have changed since the last sync, and removes those that were deleted on other
   * devices. Calls during a running request share it. Returns the cards of the new and changed messages.
   */
  sync = (): Promise<readonly ChatCardData[]> => {
    this.syncing ??= this.fetchNews().finally(() => {
      this.syncing = undefined
    })
    return this.syncing
  }

  /** Like `sync`, but always sends a new request, because a running one may miss the latest messages. */
  catchUp = async (): Promise<void> => {
    await this.syncing
    await this.sync()
  }

  private async fetchNews(): Promise<readonly ChatCardData[]> {
    if (this.store.getState().hasMissedFirstPage) {
      await this.retryFirstPage()
      return []
    }
    if (!this.since || this.isLoadingFirstPage) return []
    try {
      const { messages, deletedIds, nextSince, truncated } = await AiApi.getChatHistorySince({
        since: this.since,
        sessionId: this.sessionId,
        limit: SYNC_SIZE,
      })
      if (truncated) {
        chatHistoryCache.drop(this.userId, this.key)
        appLogger.warn('[Chat] 增量同步批次已达上限，已作废缓存', { count: messages.length })
      }
      const news = await this.withoutUnloadedPages(await normalizeChatMessages(messages))
      if (!this.isSameUser()) return []
      const gone = deletedIds?.filter((id) => !this.deleted.has(id)) ?? []
      if (gone.length) this.removeMessages(gone)
      if (news.length) this.receive(news)
      if (gone.length || news.length) this.updateCache()
      if (nextSince) this.since = nextSince
      return messages.flatMap(({ card, cards }) => [card, cards].flat()).filter((each) => !!each)
    } catch (failure) {
      appLogger.warnUnlessTransient('[Chat] 增量同步失败（忽略）', failure)
      return []
    }
  }

  /**
   * Removes the messages of `news` that belong to older pages, which aren't loaded yet. A message that another device
   * wrote offline has an old time too, but is new: the server returns it in the newest page, so it stays.
   */
  private async withoutUnloadedPages(news: ChatMessage[]): Promise<ChatMessage[]> {
    const unloaded = new Set(messagesOfUnloadedPages(this.store.getState(), news))
    if (!unloaded.size) return news
    const { messages } = await readPage(this.sessionId)
    return news.filter((message) => !unloaded.has(message) || hasCommonMessages(messages, [message]))
  }

  /**
   * Updates the cached copies of this conversation after a reply or a deletion. The copy on the device is written at
   * once: if the app is closed now and started offline, the latest reply is shown.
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
    messages.forEach((message, at) => message !== before[at] && this.scrubbed.add(message.id))
  }

  /** Called when files have left the private vault. Reloads the messages from which they had been removed. */
  private async bringFilesBack(messages: readonly ChatMessage[]): Promise<void> {
    const scrubbed = messages.filter(({ id, privacyLocked }) => privacyLocked || this.scrubbed.has(id))
    for (const { id } of scrubbed)
      try {
        const { messages: around } = await readAround(id)
        const shown = allMessages(this.store.getState())
        this.receive(around.filter((message) => hasCommonMessages(shown, [message])))
      } catch (failure) {
        appLogger.warnUnlessTransient('[Chat] 恢复移出隐私空间的文件失败（忽略）', failure)
      }
  }

  /** Merges messages from the server into the list. */
  private receive(incoming: ChatMessage[]): void {
    const messages = this.accept(incoming)
    this.setMessages((shown) => mergeChatMessages(shown, messages))
    restoreChoices(allMessages(this.store.getState()))
  }

  private accept(incoming: ChatMessage[]): ChatMessage[] {
    const messages = this.withoutDeleted(incoming)
    messages.forEach(({ id }) => this.copied.add(id))
    return messages
  }

  private isSameUser = (): boolean => currentChatUserId() === this.userId

  /** Shows the server's newest page. Older messages that the user has loaded stay. */
  private show({ messages: incoming, cursor, hasMore }: ChatHistoryPage): void {
    const page = this.withoutDeleted(incoming)
    const { messages: shown, cursor: olderCursor } = this.store.getState()
    const isConnected = hasCommonMessages(shown, page)
    if (!isConnected) this.stored.forgetOlder()
    const first = shown.find(isFromServer)
    const isLonger = isConnected && first && !hasCommonMessages([first], page)
    this.store.setState({
      messages: withNewestPage(shown, page, this.copied, this.stored.leftover, hasMore),
      // If older messages are shown, the cursor of the oldest one stays, because the next older page begins there.
      ...((!isLonger || !olderCursor) && { cursor, hasMore }),
      isInitializing: false,
      hasMissedOlder: false,
    })
    this.since = sinceCursor(page)
  }

  /** Shows the last messages of the stored copy. The others are added when the user scrolls up. */
  private showStored({ messages, hasMore }: ChatHistoryPage): void {
    const own = this.store.getState().messages
    const recent = this.stored.open(messages, PAGE_SIZE)
    this.copied = new Set(recent.map(({ id }) => id))
    this.store.setState({
      messages: appendNewChatMessages(recent, own),
      // The cursor of the copy belongs to its oldest message, which isn't shown yet. So it can't be used now.
      cursor: null,
      hasMore: hasMore || messages.length > recent.length,
      isInitializing: false,
      hasMissedOlder: false,
    })
    this.since = sinceCursor(recent)
  }

  /** Adds older messages from the stored copy. Returns false if it has none. */
  private showOlderStored(): boolean {
    const { messages } = this.store.getState()
    const older = this.stored.takeBefore(messages, PAGE_SIZE)
    older.forEach(({ id }) => this.copied.add(id))
    if (older.length) this.store.setState({ messages: [...older, ...messages] })
    return older.length > 0
  }

  /** Shows a message from the stored copy. Returns false if the copy doesn't have it. */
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
    // The list may already show all messages of this page, because they were stored on the device. Then load the next
    // page too. Otherwise the list wouldn't grow, and the user would be stuck at its top.
    while (!hasNew && this.shown().hasMore) {
      const { cursor } = this.shown()
      const page = await readPage(this.sessionId, cursor)
      // Ignore the page if the user has jumped to a search result during the request.
      if (!this.isSameUser() || !page.messages.length || this.shown().cursor !== cursor) return
      const { length } = this.shown().messages
      const messages = this.accept(page.messages)
      this.store.setState((state) => withOlderPage(state, { ...page, messages }))
      hasNew = this.shown().messages.length > length
      restoreChoices(this.shown().messages)
      this.updateCache()
    }
  }

  /** Returns undefined if the request fails: a failure must not look like an empty conversation. */
  private async loadFirstPage(): Promise<ChatHistoryPage | undefined> {
    try {
      const page = await readFirstPage(this.sessionId, this.surface)
      if (this.isSameUser()) chatHistoryCache.write(this.userId, this.key, page)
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

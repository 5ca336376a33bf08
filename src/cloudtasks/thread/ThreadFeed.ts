import { createStore } from 'zustand'
import { normalizeChatMessages } from '@/chat/engine/messages/normalizeChatMessages'
import type { ChatHistoryItem, ChatMessage } from '@/chat/engine/types'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '@/localdata/currentUser'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { deleteQueryCacheEntry, readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { MessageApi } from '@/services/MessageApi'
import { isSameContent, reuseUnchanged } from '../sameContent'

/** What is cached on the device. */
interface KeptThread<Thread> {
  thread: Thread
  /** Newest first, as the server lists them. */
  messages: ChatHistoryItem[]
}

interface ThreadFeedState<Thread> {
  thread?: Thread
  /** Oldest first. */
  messages?: ChatMessage[]
  /** `thread` is up to date, not from the cache. */
  isFresh: boolean
  /** `messages` are up to date, not from the cache. */
  isComplete: boolean
  /** Why loading has failed. Not set if a cached copy can be shown. */
  failure?: unknown
  /** The thread is known, but its messages couldn't be loaded. */
  lacksMessages: boolean
  isGone: boolean
  /** The conversation has more messages than are loaded: the oldest are missing. */
  isCut: boolean
}

const MAX_MESSAGES = 100
const SAVE_AFTER_MS = 600
/** After a refresh, the messages aren't polled for this long. */
const RECENT_MS = 2_000
/** The URLs of files expire. After this time, unchanged messages are replaced too, so that they get new URLs. */
const ADDRESSES_LAST_MS = 3_600_000

const idOf = ({ id }: { id: string }) => id

/** A round, or a message that was sent to a running round. */
interface Work {
  id: string
  /** Only set for a message that was sent to a running round. `messageId` is its id in the conversation. */
  source?: { messageId?: string | null }
}

interface ThreadSource<Thread> {
  /** The key of the cache entry. */
  key: QueryKey
  schema: number
  read: () => Promise<Thread>
  /** The chat session that contains the thread's messages. */
  sessionOf: (thread: Thread) => string
  workOf: (thread: Thread) => readonly Work[]
}

/**
 * Loads a thread (a task or a project's conversation, which works in rounds) with its messages: first from the cache,
 * then from the server. The page decides when to poll.
 */
export class ThreadFeed<Thread> {
  /** The thread was deleted, here or on another device. */
  isGone = false
  readonly store = createStore<ThreadFeedState<Thread>>(() => ({
    isFresh: false,
    isComplete: false,
    lacksMessages: false,
    isGone: false,
    isCut: false,
  }))
  private readonly owner = getDataOwner()
  private items: ChatHistoryItem[] = []
  private itemsAt = 0
  private asked = 0
  private shown = 0
  private askedMessages = 0
  private shownMessages = 0
  private refreshedAt = 0
  private isRefreshing = false
  private saving?: ReturnType<typeof setTimeout>
  private unsubscribe?: () => void

  constructor(private readonly source: ThreadSource<Thread>) {}

  /** All rounds of the thread, and all messages that were sent to a running round. */
  readonly work = (): readonly Work[] => {
    const { thread } = this.store.getState()
    return thread ? this.source.workOf(thread) : []
  }

  readonly open = async (): Promise<void> => {
    this.unsubscribe?.()
    // The user may have left this page while a message was being sent, and opened it again. As soon as the message has
    // arrived, the thread is loaded again to show it.
    this.unsubscribe = subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
      if (haveRecordsChanged && namespace === this.source.key[0] && !this.isRefreshing) void this.refresh()
    })
    const kept = await readQueryCache<KeptThread<Thread>>(this.source.key, this.source)
    if (kept && !this.store.getState().thread) {
      await this.showMessages(kept.payload.messages)
      if (!this.store.getState().thread) this.store.setState({ thread: kept.payload.thread })
    }
    await this.refresh()
  }

  /**
   * Loads the thread and its messages. If one of them fails, both count as outdated, and the page continues polling.
   */
  readonly refresh = async (): Promise<void> => {
    if (this.isGone) return
    this.isRefreshing = true
    try {
      await this.readThread()
      await this.readMessages()
    } catch (failure) {
      appLogger.warnUnlessTransient('[RemoteJobChat] 任务会话加载失败', failure)
      // An earlier request for the messages may still be running. Its list may be incomplete, so it must not set
      // `isComplete`.
      this.askedMessages += 1
      this.store.setState(({ thread, messages }) => ({
        isFresh: false,
        isComplete: false,
        failure: thread ? undefined : failure,
        lacksMessages: !messages,
      }))
    } finally {
      this.isRefreshing = false
      this.refreshedAt = Date.now()
    }
  }

  readonly pollThread = async (): Promise<void> => {
    if (this.isRefreshing || this.isGone) return
    // Tries again if the messages couldn't be loaded when the page was opened.
    if (!this.store.getState().messages) await this.refresh()
    else
      await this.readThread().catch((failure: unknown) =>
        appLogger.warnUnlessTransient('[RemoteJobChat] 状态轮询失败', failure),
      )
  }

  readonly pollMessages = async (): Promise<void> => {
    if (this.isRefreshing || this.isGone || Date.now() - this.refreshedAt < RECENT_MS) return
    await this.readMessages().catch((failure: unknown) =>
      appLogger.warnUnlessTransient('[RemoteJobChat] 消息轮询失败', failure),
    )
  }

  /** Resolves once all messages sent so far are loaded. */
  readonly whenComplete = (): Promise<void> =>
    new Promise((resolve) => {
      const look = () => {
        if (!this.store.getState().isComplete) return
        stop()
        resolve()
      }
      const stop = this.store.subscribe(look)
      look()
    })

  readonly close = (): void => {
    this.unsubscribe?.()
    if (this.saving === undefined) return
    clearTimeout(this.saving)
    this.save()
  }

  /** Deletes the cached copy of a deleted task, so that going back doesn't show the task. */
  readonly forget = async (): Promise<void> => {
    this.isGone = true
    clearTimeout(this.saving)
    this.saving = undefined
    await deleteQueryCacheEntry(this.source.key)
  }

  private async readThread(): Promise<void> {
    this.asked += 1
    const own = this.asked
    let thread: Thread
    try {
      thread = await this.source.read()
    } catch (failure) {
      if (isNotFound(failure) && this.isCurrent()) {
        await this.forget()
        this.store.setState({ thread: undefined, messages: undefined, isGone: true })
      }
      throw failure
    }
    // A late response must not replace a newer one: a task that is done would seem to run again.
    if (!this.isCurrent() || own < this.shown) return
    this.shown = own
    const { thread: known, isFresh } = this.store.getState()
    const isSame = isSameContent(known, thread)
    if (!isSame) this.saveSoon()
    // Keeping the same object prevents the page from being rendered again.
    if (!isSame || !isFresh) this.store.setState({ thread: isSame ? known : thread, isFresh: true, failure: undefined })
  }

  private async readMessages(): Promise<void> {
    const { thread } = this.store.getState()
    if (!thread) return
    this.askedMessages += 1
    const own = this.askedMessages
    const sessionId = this.source.sessionOf(thread)
    const items = await MessageApi.list({ source: 'chat', sessionId, limit: MAX_MESSAGES })
    // A late response must not replace a newer one: it lacks messages that were sent since.
    if (!this.isCurrent() || own < this.shownMessages) return
    this.shownMessages = own
    await this.showMessages(items as unknown as ChatHistoryItem[])
    // If a newer request is running, its list may contain more messages, so this one may not be complete.
    if (own === this.askedMessages && !this.store.getState().isComplete)
      this.store.setState({ isComplete: true, lacksMessages: false })
  }

  private async showMessages(items: ChatHistoryItem[]): Promise<void> {
    const known = this.store.getState().messages
    const isOld = Date.now() - this.itemsAt > ADDRESSES_LAST_MS
    if (known && !isOld && isSameContent(this.items, items)) return
    const read = await normalizeChatMessages(items)
    this.items = items
    this.itemsAt = Date.now()
    const messages = reuseUnchanged(isOld ? [] : (known ?? []), read.reverse(), idOf)
    this.store.setState({ messages, isCut: items.length >= MAX_MESSAGES })
    this.saveSoon()
  }

  private isCurrent(): boolean {
    return !this.isGone && this.owner === getDataOwner()
  }

  private saveSoon(): void {
    clearTimeout(this.saving)
    this.saving = setTimeout(() => this.save(), SAVE_AFTER_MS)
  }

  private save(): void {
    this.saving = undefined
    const { thread } = this.store.getState()
    if (!thread || !this.isCurrent()) return
    const kept: KeptThread<Thread> = { thread, messages: this.items }
    void writeQueryCache(this.source.key, kept, this.source)
  }
}

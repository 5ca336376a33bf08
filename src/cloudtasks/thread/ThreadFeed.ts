import { createStore } from 'zustand'
import { normalizeChatMessages } from '@/chat/engine/messages/normalizeChatMessages'
import type { ChatHistoryItem, ChatMessage } from '@/chat/engine/types'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '@/localdata/currentUser'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
import { deleteQueryCacheEntry, readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { MessageApi } from '@/services/MessageApi'
import { isSameContent, keepSame } from '../sameContent'

/** As the device keeps it. */
interface KeptThread<Thread> {
  thread: Thread
  /** The newest first, as the server lists them. */
  messages: ChatHistoryItem[]
}

interface ThreadFeedState<Thread> {
  thread?: Thread
  /** The oldest first. */
  messages?: ChatMessage[]
  /** As the server told it last. */
  isFresh: boolean
  /** So are its messages. */
  isWhole: boolean
  /** Neither the device nor the server had anything. */
  hasFailed: boolean
  /** The thread is there, and its messages could not be read. */
  lacksMessages: boolean
  isGone: boolean
  /** There are more messages than the device reads: the oldest are missing. */
  isCut: boolean
}

const MOST_MESSAGES = 100
const SAVE_AFTER_MS = 600
/** So long after a refresh the message poll rests. */
const RECENT_MS = 2_000
/** The addresses of files end after some hours. */
const ADDRESSES_LAST_MS = 3_600_000

const idOf = ({ id }: { id: string }) => id

/** A round, or a text that was given to a running one. */
interface Work {
  id: string
  /** There when it was made from a message that can be named. */
  source?: { messageId?: string | null }
}

interface ThreadSource<Thread> {
  /** Where the device keeps it. */
  key: QueryKey
  schema: number
  read: () => Promise<Thread>
  /** The chat session of its messages. */
  sessionOf: (thread: Thread) => string
  workOf: (thread: Thread) => readonly Work[]
}

/**
 * Work that goes on in rounds as it stands, with what was said in it: from the device at once, then as often as the page
 * asks the server.
 */
export class ThreadFeed<Thread> {
  /** Deleted, here or on another device. */
  isGone = false
  readonly store = createStore<ThreadFeedState<Thread>>(() => ({
    isFresh: false,
    isWhole: false,
    hasFailed: false,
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
  private stopHearing?: () => void

  constructor(private readonly source: ThreadSource<Thread>) {}

  /** All that was done so far. */
  readonly work = (): readonly Work[] => {
    const { thread } = this.store.getState()
    return thread ? this.source.workOf(thread) : []
  }

  readonly open = async (): Promise<void> => {
    this.stopHearing?.()
    // What was said from a page that was left may arrive while this one is open.
    this.stopHearing = subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
      if (haveRecordsChanged && namespace === this.source.key[0] && !this.isRefreshing) void this.refresh()
    })
    const kept = await readQueryCache<KeptThread<Thread>>(this.source.key, this.source)
    if (kept && !this.store.getState().thread) {
      await this.showMessages(kept.payload.messages)
      if (!this.store.getState().thread) this.store.setState({ thread: kept.payload.thread })
    }
    await this.refresh()
  }

  /** Thread and messages together. What could not be read makes both old: the page goes on asking. */
  readonly refresh = async (): Promise<void> => {
    if (this.isGone) return
    this.isRefreshing = true
    try {
      await this.readThread()
      await this.readMessages()
    } catch (failure) {
      appLogger.warnUnlessTransient('[RemoteJobChat] 任务会话加载失败', failure)
      // An earlier list that is still on its way may lack what this one was to bring.
      this.askedMessages += 1
      this.store.setState(({ thread, messages }) => ({
        isFresh: false,
        isWhole: false,
        hasFailed: !thread,
        lacksMessages: !messages,
      }))
    } finally {
      this.isRefreshing = false
      this.refreshedAt = Date.now()
    }
  }

  readonly pollThread = async (): Promise<void> => {
    if (this.isRefreshing || this.isGone) return
    // It could not be read when the page was opened.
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

  /** Resolves when all that was said before can be seen. */
  readonly whenWhole = (): Promise<void> =>
    new Promise((resolve) => {
      const look = () => {
        if (!this.store.getState().isWhole) return
        stop()
        resolve()
      }
      const stop = this.store.subscribe(look)
      look()
    })

  readonly close = (): void => {
    this.stopHearing?.()
    if (this.saving === undefined) return
    clearTimeout(this.saving)
    this.save()
  }

  /** The task is deleted: the way back must not find it. */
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
    // An old "running" after "done" would begin things once more.
    if (!this.isCurrent() || own < this.shown) return
    this.shown = own
    const { thread: known, isFresh } = this.store.getState()
    const isSame = isSameContent(known, thread)
    if (!isSame) this.keepSoon()
    // The same thread keeps React from drawing the page again.
    if (!isSame || !isFresh) this.store.setState({ thread: isSame ? known : thread, isFresh: true, hasFailed: false })
  }

  private async readMessages(): Promise<void> {
    const { thread } = this.store.getState()
    if (!thread) return
    this.askedMessages += 1
    const own = this.askedMessages
    const sessionId = this.source.sessionOf(thread)
    const items = await MessageApi.list({ source: 'chat', sessionId, limit: MOST_MESSAGES })
    // An older list lacks what was said since.
    if (!this.isCurrent() || own < this.shownMessages) return
    this.shownMessages = own
    await this.showMessages(items as unknown as ChatHistoryItem[])
    // A list that was asked for later may know more.
    if (own === this.askedMessages && !this.store.getState().isWhole)
      this.store.setState({ isWhole: true, lacksMessages: false })
  }

  private async showMessages(items: ChatHistoryItem[]): Promise<void> {
    const known = this.store.getState().messages
    const isOld = Date.now() - this.itemsAt > ADDRESSES_LAST_MS
    if (known && !isOld && isSameContent(this.items, items)) return
    const read = await normalizeChatMessages(items)
    this.items = items
    this.itemsAt = Date.now()
    const messages = keepSame(isOld ? [] : (known ?? []), read.reverse(), idOf)
    this.store.setState({ messages, isCut: items.length >= MOST_MESSAGES })
    this.keepSoon()
  }

  private isCurrent(): boolean {
    return !this.isGone && this.owner === getDataOwner()
  }

  private keepSoon(): void {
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

/*
 * Keeps the loaded messages of one conversation in a small store outside React and connects a
 * component to it. Subscribing starts the first load; reloading, jumping and loading older
 * messages all go through one private method, which publishes the busy state, sends the request
 * and then publishes the page or an error. A new request makes the responses of earlier ones void,
 * so they can overlap freely.
 */
import { useState, useSyncExternalStore } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { messageOf } from '@/core/text/messageOf'
import { wechatRecordsApi, type WechatRecordMessage, type WechatRecordMessagePage } from '@/services/wechatRecordsApi'

interface MessagesState {
  messages: readonly WechatRecordMessage[]
  hasMore: boolean
  /** The shown messages are about to be replaced. */
  loading: boolean
  loadingOlder: boolean
  error?: string
  /** The search result that the user has jumped to. */
  focusSeq?: number
}

/** The loaded part of a conversation: the newest messages, or those up to a search result. */
class WechatRecordMessages {
  private state: MessagesState = { messages: [], hasMore: false, loading: true, loadingOlder: false }
  /**
   * Where the next older page begins. A failed request leaves it alone, so it still fits the
   * messages that a failed jump keeps.
   */
  private cursor: number | null = null
  private listener: (() => void) | undefined
  /** Counts the requests. Only the response to the latest one is used. */
  private latest = 0

  constructor(private readonly recordId: string) {}

  getState = (): MessagesState => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    // After a quick unsubscribe and resubscribe the list is still empty, so the dropped first
    // request is sent again.
    if (!this.state.messages.length) void this.reload()
    const stopWaiting = whenServerReturns(() => {
      if (this.state.error && !this.state.messages.length) void this.reload()
    })
    return () => {
      stopWaiting()
      // Makes the response to a running request count as outdated.
      this.latest += 1
      this.listener = undefined
    }
  }

  reload = (): Promise<void> => {
    const empty = { messages: [], hasMore: false }
    return this.load(undefined, { loading: true, focusSeq: undefined }, ({ items }) => items, empty)
  }

  /**
   * `below` is exclusive. To end the page with message 120, it asks for those below 121.
   */
  jumpToSeq = (seq: number): Promise<void> => this.load(seq + 1, { loading: true, focusSeq: seq }, ({ items }) => items)

  loadOlder = async (): Promise<void> => {
    const { loading, loadingOlder, hasMore, messages } = this.state
    if (loading || loadingOlder || !hasMore || this.cursor === null) return
    // `messages` can't be outdated here: a load that replaced them would also have voided this
    // response.
    await this.load(this.cursor, { loadingOlder: true }, ({ items }) => [...items, ...messages])
  }

  private async load(
    below: number | undefined,
    change: Partial<MessagesState>,
    place: (page: WechatRecordMessagePage) => readonly WechatRecordMessage[],
    otherwise: Partial<MessagesState> = {},
  ): Promise<void> {
    const own = ++this.latest
    const done = { loading: false, loadingOlder: false }
    // Clears both flags first, because a jump can overtake the loading of older messages, whose
    // response then no longer resets its own flag.
    this.publish({ ...done, error: undefined, ...change })
    try {
      const page = await wechatRecordsApi.listMessages(this.recordId, below)
      if (own !== this.latest) return
      this.cursor = page.nextCursor
      this.publish({ ...done, messages: place(page), hasMore: page.hasMore })
    } catch (failure) {
      if (own !== this.latest) return
      // Only a reload passes `otherwise`, which empties the list. After other failures the old
      // messages stay.
      this.publish({ ...done, ...otherwise, error: messageOf(failure, '聊天记录加载失败，请稍后重试') })
    }
  }

  private publish(change: Partial<MessagesState>): void {
    // Needs a new object: React compares snapshots by identity and would miss a change made in
    // place.
    this.state = { ...this.state, ...change }
    this.listener?.()
  }
}

export function useWechatRecordMessages(recordId: string) {
  const [pages] = useState(() => new WechatRecordMessages(recordId))
  const state = useSyncExternalStore(pages.subscribe, pages.getState)
  const { loadOlder, jumpToSeq, reload } = pages
  return { ...state, loadOlder, jumpToSeq, reload }
}

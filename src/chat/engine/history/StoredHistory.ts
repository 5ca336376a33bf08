import { appLogger } from '@/core/log/appLogger'
import { isGreetingId, isOpeningCardId } from '../messages/messageIds'
import { failReply } from '../reply/replyText'
import type { ChatMessage, ReplyMessage } from '../types'
import type { ChatHistoryPage } from './chatHistoryCache'
import { deleteChatSnapshot, readChatSnapshot, writeChatSnapshot } from './chatSnapshots'
import { currentChatUserId } from './currentChatUserId'
import { scrubPrivatizedFiles, type PrivacyChange } from './privacyScrub'

/** Maximum number of messages that the device stores per conversation. */
const MAX_STORED = 500
const WRITE_DELAY_MS = 1_500

/** Marks a message as failed if the page was closed while the message was still being sent or streamed. */
function settleLeftover(message: ChatMessage): ChatMessage {
  if (message.isStreaming) return { ...failReply(message as ReplyMessage), isCutOff: true }
  // Finished replies get the type `text`, as on the server. With the type `bot`, a long reply would stay unfolded, as
  // if it had just been streamed.
  if (message.type === 'bot' && !message.error) return { ...message, type: 'text' }
  return message.sending && !message.offlineQueued ? { ...message, sending: false, error: true } : message
}

/**
 * Prepares stored messages for the list. If a reply was still streaming, the server may still finish it, and
 * `useAwaitedAnswer` has to wait for it. But that function ignores questions with a `rowId`, so the `rowId` is removed.
 */
function settleCopy(messages: readonly ChatMessage[]): ChatMessage[] {
  const isAwaited = messages.some(({ isStreaming }) => isStreaming)
  return messages.map((message) => settleLeftover(isAwaited ? { ...message, rowId: undefined } : message))
}

/** The latest messages of a conversation, stored on the device for the next start and for reading offline. */
export class StoredHistory {
  /**
   * Ids of messages that were being sent when the copy was stored. If the server doesn't have such a message, it is
   * removed from the list, and its text returns to the composer.
   */
  leftover: ReadonlySet<string> = new Set()
  /** Stored messages that are older than the shown ones. */
  private older: ChatMessage[] = []

  private hasCopy = false
  private waiting: ChatHistoryPage | undefined
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly key: string,
    private readonly userId: string,
  ) {}

  async read(): Promise<ChatHistoryPage | undefined> {
    if (!this.userId) return undefined
    try {
      const row = await readChatSnapshot(this.key, this.userId)
      this.hasCopy = Boolean(row)
      this.leftover = new Set(row?.messages.filter(({ sending }) => sending).map(({ id }) => id))
      return row?.messages.length ? { ...row, messages: settleCopy(row.messages) } : undefined
    } catch (failure) {
      appLogger.warn('[Chat] 读取本地会话快照失败（忽略）', { error: String(failure) })
      return undefined
    }
  }

  /** Returns the last `count` messages. `takeBefore` returns the others. */
  open(messages: ChatMessage[], count: number): ChatMessage[] {
    this.older = messages.slice(0, -count)
    return messages.slice(-count)
  }

  before(shown: readonly ChatMessage[]): ChatMessage[] {
    const known = new Set(shown.map(({ id }) => id))
    const start = shown.find(({ createdAt }) => createdAt)?.createdAt ?? ''
    return this.older.filter(({ id, createdAt = '' }) => !known.has(id) && createdAt <= start)
  }

  takeBefore(shown: readonly ChatMessage[], count: number): ChatMessage[] {
    return this.open(this.before(shown), count)
  }

  /** Called when messages are missing between the older and the shown ones, because the list must not have a gap. */
  forgetOlder(): void {
    this.older = []
  }

  scrub(change: PrivacyChange): void {
    this.older = scrubPrivatizedFiles(this.older, change)
  }

  /** Debounced: several changes cause only one write. */
  writeSoon(page: ChatHistoryPage): void {
    this.waiting = page
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.writeNow(), WRITE_DELAY_MS)
  }

  async writeNow(): Promise<void> {
    if (this.waiting) await this.write(this.waiting)
  }

  async write({ messages: shown, cursor, hasMore }: ChatHistoryPage): Promise<void> {
    clearTimeout(this.timer)
    this.waiting = undefined
    // The opening card isn't stored. The next visit would show the stored one instead of adding it, and would lose it
    // when the server's messages arrive.
    const all = [...this.before(shown), ...shown].filter(({ id }) => !isOpeningCardId(id))
    const messages = all.slice(-MAX_STORED)
    if (!this.userId || currentChatUserId() !== this.userId) return
    if (messages.every(({ id }) => isGreetingId(id))) {
      // All messages were deleted, so the stored copy is deleted too. But if it hasn't been read yet, it may contain
      // messages that this list lacks, and is kept.
      if (this.hasCopy) await deleteChatSnapshot(this.key)
      return
    }
    this.hasCopy = true
    const row = { key: this.key, userId: this.userId, messages, cursor, updatedAt: new Date() }
    try {
      await writeChatSnapshot({ ...row, hasMore: hasMore || all.length > messages.length })
    } catch (failure) {
      appLogger.warn('[Chat] 写入本地会话快照失败（忽略）', { error: String(failure) })
    }
  }
}

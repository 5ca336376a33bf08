import { appLogger } from '@/core/log/appLogger'
import { isGreetingId } from '../messages/messageIds'
import { failReply } from '../reply/replyText'
import type { ChatMessage, ReplyMessage } from '../types'
import type { ChatHistoryPage } from './chatHistoryCache'
import { deleteChatSnapshot, readChatSnapshot, writeChatSnapshot } from './chatSnapshots'
import { currentChatUserId } from './currentChatUserId'
import { scrubPrivatizedFiles, type PrivacyChange } from './privacyScrub'

/** So many messages of a conversation the device keeps. */
const MAX_STORED = 500
const WRITE_DELAY_MS = 1_500

/** A message that was under way when the copy was made has ended with its page. */
function settleLeftover(message: ChatMessage): ChatMessage {
  if (message.isStreaming) return { ...failReply(message as ReplyMessage), isCutOff: true }
  // As the server's page will bring it: long ones are cut from the start, not when the page arrives.
  if (message.type === 'bot' && !message.error) return { ...message, type: 'text' }
  return message.sending && !message.offlineQueued ? { ...message, sending: false, error: true } : message
}

/**
 * Without the row that it had on its page, a question counts as one that this page hears no answer to: that is awaited.
 * One whose answer was stopped or has failed gets none.
 */
function settleCopy(messages: readonly ChatMessage[]): ChatMessage[] {
  const isAwaited = messages.some(({ isStreaming }) => isStreaming)
  return messages.map((message) => settleLeftover(isAwaited ? { ...message, rowId: undefined } : message))
}

/** The end of a conversation as the device keeps it, for the next start and for reading back without a link. */
export class StoredHistory {
  /** Questions that were on their way when the copy was made. If they never arrived, they are back as drafts. */
  leftover: ReadonlySet<string> = new Set()
  /** What stands before the shown messages. */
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

  /** Gives the last messages; `takeBefore` gives the others. */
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

  /** They don't join on to what is shown. */
  forgetOlder(): void {
    this.older = []
  }

  scrub(change: PrivacyChange): void {
    this.older = scrubPrivatizedFiles(this.older, change)
  }

  /** After the last of several changes. */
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
    const all = [...this.before(shown), ...shown]
    const messages = all.slice(-MAX_STORED)
    if (!this.userId || currentChatUserId() !== this.userId) return
    if (messages.every(({ id }) => isGreetingId(id))) {
      // All was deleted, perhaps elsewhere. Where nothing was read yet, the copy may know more.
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

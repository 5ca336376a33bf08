import { AiApi } from '@/services/AiApi'
import { removeIfDeletedWhileSending, wasDeletedWhileSending } from '@/services/deletedWhileSending'
import type { SendingMessage } from '../attachments/sendingMedia'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { rowKeyOf } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import type { TurnChat } from './TurnChat'

/** Manages the messages of one turn in the list, until the server has stored them. */
export class BatchRows {
  readonly failedIds: string[] = []
  private readonly storedIds: string[] = []

  constructor(
    private readonly chat: Pick<TurnChat, 'setMessages'>,
    private readonly onStored?: (messageId: string) => Promise<unknown>,
  ) {}

  show(messages: readonly ChatMessage[]): void {
    this.chat.setMessages((shown) => appendNewChatMessages(shown, messages))
  }

  change(id: string, next: (message: SendingMessage) => SendingMessage): void {
    this.chat.setMessages((messages) => messages.map((message) => (message.id === id ? next(message) : message)))
  }

  fail(id: string): void {
    this.failedIds.push(id)
    this.change(id, (message) => ({ ...message, sending: false, error: true }))
  }

  /**
   * Replaces the local message `id` with `stored`, the server's copy. If the history was loaded meanwhile, the list may
   * already contain that copy. It is then removed, or the user would see the message twice. If the user has deleted the
   * message meanwhile, it is deleted on the server too.
   */
  async store(id: string, stored: { id: string }): Promise<void> {
    // Don't `await` unless the user has deleted the message. The list could show the message twice during the `await`.
    if (wasDeletedWhileSending(id) && (await removeIfDeletedWhileSending(id, () => AiApi.deleteMessage(stored.id))))
      return
    this.storedIds.push(id)
    this.chat.setMessages((messages) =>
      messages.some((message) => message.id === id)
        ? messages
            .filter((message) => message.id === id || message.id !== stored.id)
            .map((message) =>
              message.id === id ? { ...(stored as ChatMessage), rowId: rowKeyOf(message), sending: false } : message,
            )
        : messages,
    )
    await this.onStored?.(stored.id)
  }

  /** Returns true if the server has stored the message and the user hasn't deleted it since. */
  isStored = (id: string): boolean => this.storedIds.includes(id) && !wasDeletedWhileSending(id)
}

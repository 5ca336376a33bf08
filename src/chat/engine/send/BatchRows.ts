import { AiApi } from '@/services/AiApi'
import { isTakenBack, wasDeletedOnTheWay } from '@/services/deletedOnTheWay'
import type { SendingMessage } from '../attachments/sendingMedia'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { rowKeyOf } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import type { TurnChat } from './TurnChat'

/** The messages of one turn in the list, from their first showing until the server has them. */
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
   * The server's copy takes over the row. The history may have brought that copy already, beside the row or into it.
   * Where the user has deleted the row meanwhile, that copy goes too.
   */
  async store(id: string, stored: { id: string }): Promise<void> {
    // Only then: an `await` would leave the list with both copies for a moment.
    if (wasDeletedOnTheWay(id) && (await isTakenBack(id, () => AiApi.deleteMessage(stored.id)))) return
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

  /** The server has it, and the user has not deleted it since. */
  stands = (id: string): boolean => this.storedIds.includes(id) && !wasDeletedOnTheWay(id)
}

import type { SendingMessage } from '../attachments/sendingMedia'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { rowKeyOf } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import type { TurnChat } from './TurnChat'

/** The messages of one turn in the list, from their first showing until the server has them. */
export class BatchRows {
  readonly failedIds: string[] = []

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

  /** The server's copy takes over the row. The history may have brought that copy already, beside the row or into it. */
  async store(id: string, stored: { id: string }): Promise<void> {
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
}

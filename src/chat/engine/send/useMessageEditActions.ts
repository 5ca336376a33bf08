import { useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import type { ChatMessage } from '../types'

interface EditActionsOptions {
  messages: readonly ChatMessage[]
  setInput: (text: string) => void
  focus: () => void
}

const EDITABLE = ['text', 'voice', 'image']

/** The message that a composer speaks of: it is being quoted, or written anew. */
export function useMessageEditActions({ messages, setInput, focus }: EditActionsOptions) {
  const [quotedMessage, setQuotedMessage] = useState<Partial<ChatMessage> | null>(null)
  const [editingMessageId, setEditingMessageId] = useState<string | null>(null)
  return {
    quotedMessage,
    editingMessageId,
    handleQuote: (message: Partial<ChatMessage>) => {
      setQuotedMessage(message)
      setEditingMessageId(null)
      focus()
    },
    handleStartEdit: (id: string) => {
      const message = messages.find((candidate) => candidate.id === id)
      if (!message || !EDITABLE.includes(message.type)) {
        appLogger.warn(`[Chat] Start edit failed: ${message ? 'unsupported message type' : 'message not found'}`, {
          id,
        })
        return
      }
      const { type, content, voiceText } = message
      setInput((type === 'voice' && !content ? voiceText : content) ?? '')
      setEditingMessageId(id)
      setQuotedMessage(null)
      focus()
    },
    handleCancelQuote: () => setQuotedMessage(null),
    handleCancelEdit: () => setEditingMessageId(null),
  }
}

export type MessageEditActions = ReturnType<typeof useMessageEditActions>

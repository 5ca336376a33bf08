import { useMemo, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { buildQuotePreview, type QuotePreview } from '../summaries/buildQuotePreview'
import { wordsOf } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'

interface EditActionsOptions {
  messages: readonly ChatMessage[]
  setInput: (change: string | ((text: string) => string)) => void
  focus: () => void
}

const EDITABLE = ['text', 'voice', 'image']

/** The message that a composer speaks of: it is being quoted, or written anew. */
export function useMessageEditActions({ messages, setInput, focus }: EditActionsOptions) {
  const [chosen, setQuotedMessage] = useState<QuotePreview | null>(null)
  // The message may lose its picture, or get other words, while one still writes about it.
  const quotedMessage = useMemo(() => {
    const message = chosen && messages.find(({ id }) => id === chosen.id)
    return message ? buildQuotePreview(message, chosen.authorName) : chosen
  }, [chosen, messages])
  const [editingMessageId, setEditingMessageId] = useState<string | null>(null)
  /** What was being written when the user turned to an older message. */
  const interrupted = useRef('')
  const endEdit = () => {
    setEditingMessageId(null)
    if (interrupted.current) setInput(interrupted.current)
    interrupted.current = ''
  }
  return {
    quotedMessage,
    editingMessageId,
    handleQuote: (message: QuotePreview) => {
      setQuotedMessage(message)
      endEdit()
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
      setInput((written) => {
        if (!editingMessageId && written.trim()) interrupted.current = written
        return wordsOf(message)
      })
      setEditingMessageId(id)
      setQuotedMessage(null)
      focus()
    },
    handleCancelQuote: () => setQuotedMessage(null),
    handleCancelEdit: endEdit,
  }
}

export type MessageEditActions = ReturnType<typeof useMessageEditActions>

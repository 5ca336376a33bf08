import { useMemo, useState } from 'react'
import { useStore } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { shelfOf } from '../attachments/keptAttachments'
import { withEarlierWords } from '../drafts/chatDrafts'
import { isClientOnlyMessageId } from '../messages/messageIds'
import { buildQuotePreview, type QuotePreview } from '../summaries/buildQuotePreview'
import { wordsOf } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'

interface EditActionsOptions {
  messages: readonly ChatMessage[]
  setInput: (change: string | ((text: string) => string)) => void
  focus: () => void
  /** Where the composer's draft is kept. The quote stays there with it; otherwise it goes with the composer. */
  scope?: string
}

const EDITABLE = ['text', 'voice', 'image']

/** The message that a composer speaks of: it is being quoted, or written anew. */
export function useMessageEditActions({ messages, setInput, focus, scope = '' }: EditActionsOptions) {
  const [shelf] = useState(() => shelfOf(scope))
  const chosen = useStore(shelf, ({ quoted }) => quoted)
  const setQuotedMessage = (quoted: QuotePreview | null) => shelf.setState({ quoted })
  // The message may lose its picture, or get other words, while one still writes about it.
  const quotedMessage = useMemo(() => {
    const message = chosen && messages.find(({ id }) => id === chosen.id)
    return message ? buildQuotePreview(message, chosen.authorName) : chosen
  }, [chosen, messages])
  /** `interrupted` is what was being written when the user turned to an older message. */
  const [edit, setEdit] = useState<{ id: string; interrupted: string } | null>(null)
  /** Failed messages that are written on in the field. */
  const [rewritten] = useState(() => new Set<string>())
  /** It comes back with the words that could not be sent, unless another message is quoted by now. */
  const giveBackQuote = (message: QuotePreview) => shelf.setState(({ quoted }) => ({ quoted: quoted ?? message }))
  const endEdit = () => {
    if (edit?.interrupted.trim()) setInput(edit.interrupted)
    setEdit(null)
  }
  return {
    quotedMessage,
    editingMessageId: edit?.id ?? null,
    rewritten,
    /** Stays the draft of this place while the field is lent to another message. */
    interruptedText: edit?.interrupted,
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
      // What has not arrived is no older message yet: it is written on and sent like a new one.
      if (message.error && isClientOnlyMessageId(id)) {
        // Not with the words of an answered one that was being written anew.
        setInput((written) => withEarlierWords(wordsOf(message), edit?.interrupted ?? written))
        rewritten.add(id)
        setEdit(null)
        if (message.quotedMessage) giveBackQuote(message.quotedMessage)
        focus()
        return
      }
      setInput((written) => {
        setEdit((current) => ({ id, interrupted: current?.interrupted ?? written }))
        return wordsOf(message)
      })
      setQuotedMessage(null)
      focus()
    },
    handleCancelQuote: () => setQuotedMessage(null),
    giveBackQuote,
    handleCancelEdit: endEdit,
    /** Nothing can be said of it any more. What was written stays. */
    handleDeleted: (id: string) => {
      if (chosen?.id === id) setQuotedMessage(null)
      if (edit?.id !== id) return
      if (edit.interrupted.trim()) setInput((written) => withEarlierWords(edit.interrupted, written, true))
      setEdit(null)
    },
  }
}

export type MessageEditActions = ReturnType<typeof useMessageEditActions>

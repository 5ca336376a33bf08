import { useMemo, useState } from 'react'
import { useStore } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { draftAttachmentsOf } from '../attachments/draftAttachments'
import { prependEarlierText } from '../drafts/chatDrafts'
import { isClientOnlyMessageId } from '../messages/messageIds'
import { buildQuotePreview, type QuotePreview } from '../summaries/buildQuotePreview'
import { textOfMessage } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'

interface EditActionsOptions {
  messages: readonly ChatMessage[]
  setInput: (change: string | ((text: string) => string)) => void
  focus: () => void
  /** The draft key under which the quote is kept. Without it, the quote is lost when the composer unmounts. */
  scope?: string
}

const EDITABLE = ['text', 'voice', 'image']

/** Manages the message that the user quotes or edits in a composer. */
export function useMessageEditActions({ messages, setInput, focus, scope = '' }: EditActionsOptions) {
  const [store] = useState(() => draftAttachmentsOf(scope))
  const chosen = useStore(store, ({ quoted }) => quoted)
  const setQuotedMessage = (quoted: QuotePreview | null) => store.setState({ quoted })
  // The quoted message may change while the user is writing, so the preview is created from its latest state.
  const quotedMessage = useMemo(() => {
    const message = chosen && messages.find(({ id }) => id === chosen.id)
    return message ? buildQuotePreview(message, chosen.authorName) : chosen
  }, [chosen, messages])
  /** `interrupted` is the text that was in the field before the user started to edit an older message. */
  const [edit, setEdit] = useState<{ id: string; interrupted: string } | null>(null)
  /** Ids of the failed messages whose text is in the field again. */
  const [rewritten] = useState(() => new Set<string>())
  /** Restores the quote of a text that could not be sent, unless the user has quoted another message since. */
  const giveBackQuote = (message: QuotePreview) => store.setState(({ quoted }) => ({ quoted: quoted ?? message }))
  const endEdit = () => {
    if (edit?.interrupted.trim()) setInput(edit.interrupted)
    setEdit(null)
  }
  return {
    quotedMessage,
    editingMessageId: edit?.id ?? null,
    rewritten,
    /** The draft to store while the field contains the text of an edited message. */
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
      // The server doesn't have a failed message, so there is nothing to edit there. Its text is put into the field and
      // sent as a new message.
      if (message.error && isClientOnlyMessageId(id)) {
        // While the user edits another message, the field contains its text. Use the draft from before that edit.
        setInput((written) => prependEarlierText(textOfMessage(message), edit?.interrupted ?? written))
        rewritten.add(id)
        setEdit(null)
        if (message.quotedMessage) giveBackQuote(message.quotedMessage)
        focus()
        return
      }
      setInput((written) => {
        setEdit((current) => ({ id, interrupted: current?.interrupted ?? written }))
        return textOfMessage(message)
      })
      setQuotedMessage(null)
      focus()
    },
    handleCancelQuote: () => setQuotedMessage(null),
    giveBackQuote,
    handleCancelEdit: endEdit,
    /** Ends the quote or the edit of a deleted message. The text in the field stays. */
    handleDeleted: (id: string) => {
      if (chosen?.id === id) setQuotedMessage(null)
      if (edit?.id !== id) return
      if (edit.interrupted.trim()) setInput((written) => prependEarlierText(edit.interrupted, written, true))
      setEdit(null)
    },
  }
}

export type MessageEditActions = ReturnType<typeof useMessageEditActions>

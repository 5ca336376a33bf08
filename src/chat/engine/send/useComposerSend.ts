import { useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isVideoFile } from '../attachments/attachmentKinds'
import { releasePreviews } from '../attachments/pendingAttachments'
import type { ChatAttachments } from '../attachments/useChatAttachments'
import { trimTrailingWhitespace } from '../persistUserText'
import type { ChatSendOptions } from '../useChatController'
import { restoreDraftAfterFailure } from './restoreDraftAfterFailure'
import { sendAttachmentBatch } from './sendAttachmentBatch'
import { sendComposedTurn } from './sendComposedTurn'
import { sendVideoMessage } from './sendVideoMessage'
import type { TurnChat } from './TurnChat'
import type { useMessageEditActions } from './useMessageEditActions'

interface ComposerSendOptions {
  chat: TurnChat
  edits: ReturnType<typeof useMessageEditActions>
  pending: ChatAttachments
  input: string
  setInput: (change: (input: string) => string) => void
  draftScope: string
  sessionId?: string
}

/** Sends what stands in the composer, each kind of turn on its own road. */
export function useComposerSend({ chat, edits, pending, input, setInput, draftScope, sessionId }: ComposerSendOptions) {
  /** Pictures go up while they still wait in the composer. */
  const [isPreparing, setIsPreparing] = useState(false)
  const { pendingImages, pendingFiles, setPendingImages, setPendingFiles } = pending
  const { editingMessageId, quotedMessage: quoted } = edits
  const text = trimTrailingWhitespace(input)

  const clearText = () => {
    // Whoever has written on while pictures went up keeps that.
    setInput((current) => (current === input ? '' : current))
    edits.handleCancelQuote()
    edits.setEditingMessageId(null)
  }

  const resendEdited = async (id: string) => {
    clearText()
    try {
      await edits.handleEdit(id, text)
    } catch (failure) {
      appLogger.error('[Chat] Edit resend failed', { messageId: id, error: failureText(failure) })
      restoreDraftAfterFailure(draftScope, text)
    }
  }

  /** What does not arrive waits in the composer again. */
  const sendBatch = async (batchChat: TurnChat, batchText: string) => {
    setPendingImages([])
    setPendingFiles([])
    const batch = { images: pendingImages, files: pendingFiles, text: batchText, quoted, sessionId }
    const { failedIds, isTextLost } = await sendAttachmentBatch(batchChat, batch)
    const hasFailed = ({ id }: { id: string }) => failedIds.includes(id)
    if (failedIds.length) pending.takeBack(pendingImages.filter(hasFailed), pendingFiles.filter(hasFailed))
    return isTextLost
  }

  const sendFiles = async () => {
    clearText()
    const [first] = pendingFiles
    if (first && pendingFiles.length === 1 && !pendingImages.length && isVideoFile(first.file)) {
      setPendingFiles([])
      if (await sendVideoMessage(chat, first, text)) return
      pending.takeBack([], pendingFiles)
      restoreDraftAfterFailure(draftScope, text)
      return
    }
    if (await sendBatch(chat, text)) restoreDraftAfterFailure(draftScope, text)
  }

  /** Sends what waits beside the field ahead of a question that is asked elsewhere; answers how that speaks of it. */
  const sendAttachments = async (): Promise<ChatSendOptions> => {
    if (!pendingImages.length && !pendingFiles.length) return {}
    let attached: ChatSendOptions = {}
    const sendMessage: TurnChat['sendMessage'] = async (_id, _text, options = {}) => {
      attached = options
      return { needsRecovery: false }
    }
    await sendBatch({ ...chat, sendMessage }, '')
    return attached
  }

  const sendTurn = async () => {
    setIsPreparing(pendingImages.length > 0)
    try {
      await sendComposedTurn(chat, {
        text,
        images: pendingImages,
        quoted,
        draftScope,
        sessionId,
        onShown: (sent) => {
          setIsPreparing(false)
          clearText()
          setPendingImages((images) => images.filter(({ id }) => !sent.some((image) => image.id === id)))
          releasePreviews(sent)
        },
      })
    } finally {
      setIsPreparing(false)
    }
  }

  const send = () => {
    if (pendingFiles.length) return sendFiles()
    return editingMessageId && text && !pendingImages.length ? resendEdited(editingMessageId) : sendTurn()
  }
  return { isPreparing, send, sendAttachments }
}

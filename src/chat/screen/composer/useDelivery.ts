import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { storeTurn, takeAbandonedTurns } from '@/chat/engine/attachments/draftAttachments'
import { attachmentIds, attachmentNames, type SentAttachments } from '@/chat/engine/attachments/sentAttachments'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import type { ComposedMessage, Conversation, Undelivered } from '@/chat/engine/Conversation'
import {
  forgetUnsentText,
  storeAttachmentNames,
  readChatDraft,
  requestChatDraftRestore,
  prependEarlierText,
} from '@/chat/engine/drafts/chatDrafts'
import { isClientOnlyMessageId, rowKeyOf } from '@/chat/engine/messages/messageIds'
import { chooseSendMode } from '@/chat/engine/send/chooseSendMode'
import { trimTrailingWhitespace } from '@/chat/engine/send/persistUserText'
import { restoreDraftAfterFailure, takeBackFailureNotice } from '@/chat/engine/send/restoreDraftAfterFailure'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import type { ChatMessage } from '@/chat/engine/types'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { whenCompositionEnds } from '@/ui/form/whenCompositionEnds'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { settleChatHandoff, type ChatHandoff } from '../promptSheet/chatHandoff'
import type { ComposerTextStore } from './composerText'

interface DeliveryOptions {
  conversation: Conversation
  composer: ComposerTextStore
  edits: MessageEditActions
  attachments: ChatAttachments
  skillSlugs: readonly string[]
  draftKey: string
}

type OnShown = NonNullable<ComposedMessage['onShown']>

/** Progress of the attachment that is being uploaded. There is only one at a time. */
export interface FileProgress {
  id: string
  percent?: number
  /** Cancels the upload and removes the attachment. */
  stop?: () => void
}

/** What could not be sent. It is in the composer again, while its failed messages are still in the list. */
interface Returned {
  text: string
  /** Set instead of `text` if the unsent text couldn't be put back, because the field already had another one. */
  listedText?: string
  attachmentIds: readonly string[]
  messageIds: readonly string[]
}

const findFailed = (messages: readonly ChatMessage[], text: string): ChatMessage | undefined =>
  text ? messages.find(({ role, error, content }) => role === 'user' && error && content === text) : undefined

/**
 * Finds a failed message with the same text as the field. After a reload, only this shows that the text could not be
 * sent.
 */
function findReturned(messages: readonly ChatMessage[], text: string): Returned | null {
  const failed = findFailed(messages, text)
  return failed ? { text, attachmentIds: [], messageIds: [rowKeyOf(failed)] } : null
}

/** Sends what is in the composer. Text and attachments stay there, or come back, until the server has them. */
export function useDelivery(options: DeliveryOptions) {
  const { conversation, composer, edits, attachments, skillSlugs, draftKey } = options
  const { rewritten } = edits
  /**
   * True while an edit is being saved, or while a message with attachments is not yet shown in the list. The user can't
   * send anything else meanwhile.
   */
  const { isSending, setIsSending } = attachments
  const [progress, setProgress] = useState<FileProgress | null>(null)
  const returned = useRef<Returned>(null)
  /** Increased when something comes back to the composer, so that `removeArrived` runs. */
  const [returnCount, setReturnCount] = useState(0)
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  useEffect(
    () =>
      composer.subscribe(({ text }, before) => {
        if (text.trim() || !before.text.trim()) return
        // The user has emptied the field. What they write next is a new message, so it must not replace the failed one
        // in the list.
        returned.current = null
        rewritten.clear()
      }),
    [composer, rewritten],
  )
  /**
   * Removes a text from the composer that seemed to have failed, but had reached the server. Otherwise it would be sent
   * twice.
   */
  const removeArrived = useEffectEvent(() => {
    returned.current ??= findReturned(conversation.messages, composer.getState().text)
    const { text = '', messageIds = [], attachmentIds: lostIds = [] } = returned.current ?? {}
    const arrived = conversation.messages.filter(
      (message) => messageIds.includes(rowKeyOf(message)) && !message.error && !message.sending,
    )
    if (!arrived.length) return
    takeBackFailureNotice()
    if (arrived.length === messageIds.length) {
      lostIds.forEach(attachments.remove)
      // Forget the text now. Otherwise, if the user types it again, it would be removed from the field.
      returned.current = null
    }
    if (!text || composer.getState().text !== text) return
    composer.getState().setText('')
    // The quote had come back together with the text, so it is removed too.
    edits.handleCancelQuote()
  })
  useEffect(() => removeArrived(), [conversation.messages, returnCount])

  /**
   * Deletes the failed messages that `message` replaces: those with the same text or files, and those that were edited.
   */
  const deleteFailed = (message: ComposedMessage) => {
    const { messageIds = [], attachmentIds: lostIds = [], listedText } = returned.current ?? {}
    const text = trimTrailingWhitespace(message.text)
    const sentIds = attachmentIds(attachmentsOf(message))
    const isSent = (id: string) => sentIds.includes(id)
    const hasSameFiles = lostIds.some(isSent)
    let isSentAgain = false
    for (const { id, role, type, content, error, pendingIds } of conversation.messages) {
      // A message that has arrived meanwhile stays.
      const isFailed = Boolean(error) && isClientOnlyMessageId(id)
      // Messages are compared by their text or their attachments, because after a reload `returned` is empty.
      const hasOwnWords = Boolean(content) && (type === 'text' || content === listedText)
      const isSame = hasOwnWords
        ? rewritten.has(id) || content === text
        : pendingIds?.some(isSent) || (hasSameFiles && messageIds.includes(id))
      // The error reply below a failed question is deleted with it.
      if (role === 'user') isSentAgain = isFailed && isSame
      if (isFailed && isSentAgain) void conversation.deleteMessage?.(id)
    }
    returned.current = null
    rewritten.clear()
  }

  /** Removes from the composer what is now shown in the list. */
  const removeFromComposer = (message: ComposedMessage, ids: readonly string[]) => {
    setIsSending(false)
    // A text that the user changed during the upload stays in the field.
    composer.getState().setText((current) => (current === message.text ? '' : current))
    edits.handleCancelQuote()
    edits.handleCancelEdit()
    if (!conversation.takeBack) storeAttachmentNames(draftKey, message.text, attachmentNames(attachmentsOf(message)))
    attachments.handOver(ids)
  }

  const deliver = async (
    message: ComposedMessage,
    send: (onShown: OnShown) => Promise<Undelivered | void>,
    removeSent = removeFromComposer,
  ) => {
    const sent = attachmentsOf(message)
    let released: readonly string[] = []
    let isInField = removeSent === removeFromComposer
    let lost: Undelivered | void
    try {
      lost = await send((ids = attachmentIds(sent)) => {
        released = [...released, ...ids]
        isInField = false
        removeSent(message, ids)
      })
    } catch (failure) {
      appLogger.error('[Chat] Failed to send', { error: failureText(failure) })
      lost = { isTextLost: true, attachmentIds: released }
    }
    if (!lost) return
    const { isTextLost, isFailureShown, attachmentIds: lostIds = [], messageIds = [] } = lost
    if (lostIds.length) attachments.takeBack(pickAttachments(sent, lostIds))
    const text = trimTrailingWhitespace(message.text)
    // If the page was left, `composer` belongs to a field that is gone. The draft has the current text.
    const written = isOpen.current ? composer.getState().text : readChatDraft(draftKey)?.text
    const isStillThere = isInField && written?.startsWith(text)
    // True if neither the field nor a failed message in the list still shows the text.
    const isOnlyCopy = !isStillThere && !messageIds.length
    const isBack = isTextLost && (await restoreDraftAfterFailure(draftKey, text, { isFailureShown, isOnlyCopy }))
    if (isBack && message.quoted) edits.giveBackQuote(message.quoted)
    if (isTextLost || lostIds.length) {
      setReturnCount((count) => count + 1)
      returned.current = {
        text: isBack ? text : '',
        ...(isTextLost && !isBack && { listedText: text }),
        attachmentIds: lostIds,
        messageIds,
      }
    }
  }

  /**
   * For messages whose page was closed before the assistant was asked: their text and files return to the composer, and
   * the parts that were already stored are removed from the conversation.
   */
  const takeBackAbandoned = useEffectEvent(async () => {
    for (const { text, textScope, quoted, storedIds, end, ...sent } of await takeAbandonedTurns(draftKey)) {
      if (await conversation.takeBack?.(storedIds)) {
        forgetUnsentText(textScope, text)
        attachments.receive(sent)
        await whenCompositionEnds()
        if (quoted) edits.handleQuote(quoted)
        // If the user has already written another text, `requestChatDraftRestore` changes nothing and returns false.
        // The two texts are then joined.
        if (!requestChatDraftRestore(draftKey, text))
          composer.getState().setText((written) => prependEarlierText(text, written))
      }
      end()
    }
  })
  const isReady = conversation.takeBack && !conversation.isInitializing
  useEffect(() => {
    if (isReady) void takeBackAbandoned()
  }, [isReady, draftKey])

  const compose = (text: string): ComposedMessage => ({
    ...attachments.waiting,
    text,
    quoted: edits.quotedMessage,
    skillSlugs,
    onArrived: (id) => attachments.handOver([id]),
  })

  /** Sends `message`. If it has attachments, the user can't send anything else until the list shows it. */
  const sendNow = async (message: ComposedMessage, onShown: OnShown, textScope = draftKey) => {
    const attached = attachmentsOf(message)
    const waits = attachmentIds(attached).length > 0
    const { text, quoted } = message
    const isStoredFirst = waits || (conversation.storesQuotes && quoted)
    const kept =
      conversation.takeBack && isStoredFirst ? storeTurn(draftKey, attached, text, textScope, quoted) : undefined
    let isShown = false
    if (waits) setIsSending(true)
    try {
      const lost = await conversation.send({
        ...message,
        onStored: kept?.onStored,
        onAsked: kept?.end,
        onProgress: (id, percent) => setProgress({ id, percent }),
        signalOf: (id) => {
          const upload = new AbortController()
          const stop = () => {
            upload.abort()
            attachments.remove(id)
          }
          setProgress({ id, stop })
          return upload.signal
        },
        onShown: (ids) => {
          isShown = true
          onShown(ids)
        },
      })
      // Not every conversation calls `onShown`, so it is called here at the latest.
      if (!isShown && !lost?.isTextLost) onShown()
      return lost
    } finally {
      kept?.end()
      if (waits && !isShown) setIsSending(false)
      setProgress(null)
    }
  }

  /** Changes the text of an older message. The edit stays open until the server has saved it. */
  const saveEdit = async (id: string, { text }: ComposedMessage) => {
    setIsSending(true)
    try {
      await conversation.editMessage!(id, trimTrailingWhitespace(text))
      // If the user has changed the text meanwhile, the edit stays open.
      if (composer.getState().text !== text) return
      composer.getState().setText('')
      edits.handleCancelEdit()
    } catch (failure) {
      earlyToast.error(messageOf(failure, '修改失败，请重试'))
      // The message was deleted elsewhere. The text can still be sent as a new message.
      if (isNotFound(failure)) edits.handleDeleted(id)
    } finally {
      setIsSending(false)
    }
  }

  const send = () => {
    const message = compose(composer.getState().text)
    const { editingMessageId } = edits
    const isResent = chooseSendMode(message, { isEditing: editingMessageId !== null }) === 'resend'
    if (isResent && editingMessageId && conversation.editMessage) return saveEdit(editingMessageId, message)
    const failed = findFailed(conversation.messages, trimTrailingWhitespace(message.text))
    if (failed?.quotedMessage?.id === message.quoted?.id) message.turnId = failed?.turnId
    deleteFailed(message)
    return deliver(message, (onShown) => sendNow(message, onShown))
  }
  const sendVoice = (recording: VoiceRecordingResult) => {
    const message = compose('')
    const send = async (onShown: OnShown) => conversation.sendVoice?.(recording, { ...message, onShown })
    // The quote and the attachments are sent with the recording. The text stays in the field.
    return deliver(message, send, (_, ids) => {
      edits.handleCancelQuote()
      attachments.handOver(ids)
    })
  }
  /** Sends a message that the user wrote on another page. The text in this composer stays as it is. */
  const sendFromElsewhere = async (handoff: ChatHandoff) => {
    const { prompt, voice, scene, images, files, directories, references } = handoff
    const attached = { images, files, directories, references }
    const chosen = { scene, skillSlugs: handoff.skillSlugs ?? skillSlugs }
    const removeSent = (_: ComposedMessage, ids: readonly string[]) => {
      setIsSending(false)
      attachments.handOver(ids)
    }
    const sendMessage = (message: ComposedMessage) =>
      deliver(message, (onShown) => sendNow(message, onShown, handoff.draftKey), removeSent)
    attachments.receive(attached)
    if (!voice) {
      const delivery = sendMessage({ ...attached, ...chosen, text: prompt })
      // From here on this chat keeps the message itself, so the copy that the other page stored can be removed.
      handoff.kept?.end()
      await delivery
    } else {
      // The text is sent first, because the user wrote it before speaking.
      if (prompt) await sendMessage({ ...chosen, text: prompt })
      const message = { ...attached, ...chosen, text: '' }
      const delivery = deliver(
        message,
        async (onShown) => conversation.sendVoice?.(voice, { ...message, onShown }),
        removeSent,
      )
      handoff.kept?.end()
      await delivery
    }
    settleChatHandoff(handoff)
  }

  return { isSending, progress, send, sendVoice, sendFromElsewhere }
}

const attachmentsOf = ({ images = [], files = [], directories = [], references = [] }: ComposedMessage) => ({
  images,
  files,
  directories,
  references,
})

function pickAttachments(sent: SentAttachments, ids: readonly string[]): SentAttachments {
  const isNamed = ({ id }: { id: string }) => ids.includes(id)
  return {
    images: sent.images.filter(isNamed),
    files: sent.files.filter(isNamed),
    directories: sent.directories.filter(isNamed),
    references: sent.references.filter(({ fileId }) => ids.includes(fileId)),
  }
}

import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { keepTurn, takeAbandonedTurns } from '@/chat/engine/attachments/keptAttachments'
import { attachmentIds, attachmentNames, type SentAttachments } from '@/chat/engine/attachments/sentAttachments'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import type { ComposedMessage, Conversation, Undelivered } from '@/chat/engine/Conversation'
import {
  forgetUnsentText,
  nameSentFiles,
  readChatDraft,
  requestChatDraftRestore,
  withEarlierWords,
} from '@/chat/engine/drafts/chatDrafts'
import { isClientOnlyMessageId, rowKeyOf } from '@/chat/engine/messages/messageIds'
import { chooseRoad } from '@/chat/engine/send/chooseRoad'
import { trimTrailingWhitespace } from '@/chat/engine/send/persistUserText'
import { restoreDraftAfterFailure, takeBackFailureNotice } from '@/chat/engine/send/restoreDraftAfterFailure'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import type { ChatMessage } from '@/chat/engine/types'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { whenComposed } from '@/ui/form/whenComposed'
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

/** Of the one attachment that goes up at the moment. */
export interface FileProgress {
  id: string
  percent?: number
  /** Takes it out while it goes up. */
  stop?: () => void
}

/** What came back: it waits in the composer, and its failed messages still stand in the list. */
interface Returned {
  text: string
  /** Words that newer ones kept out of the field: a failed message has the only copy. */
  listedText?: string
  attachmentIds: readonly string[]
  messageIds: readonly string[]
}

const findFailed = (messages: readonly ChatMessage[], text: string): ChatMessage | undefined =>
  text ? messages.find(({ role, error, content }) => role === 'user' && error && content === text) : undefined

/** After a reload the failed message tells where the words in the field come from. */
function findReturned(messages: readonly ChatMessage[], text: string): Returned | null {
  const failed = findFailed(messages, text)
  return failed ? { text, attachmentIds: [], messageIds: [rowKeyOf(failed)] } : null
}

/** Brings what was composed into the conversation. It stays in the composer, or comes back, until it has arrived. */
export function useDelivery(options: DeliveryOptions) {
  const { conversation, composer, edits, attachments, skillSlugs, draftKey } = options
  const { rewritten } = edits
  /** Pictures go up while they still wait here. */
  const { isUnderWay: isHandingOver, setIsUnderWay: setIsHandingOver } = attachments
  const [progress, setProgress] = useState<FileProgress | null>(null)
  const returned = useRef<Returned>(null)
  /** Grows when something came back. */
  const [returns, setReturns] = useState(0)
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
        // An emptied field means that the question was given up. Its failed message stays to be read.
        returned.current = null
        rewritten.clear()
      }),
    [composer, rewritten],
  )
  /** The server had heard it after all: then it must not be sent once more. */
  const withdraw = useEffectEvent(() => {
    returned.current ??= findReturned(conversation.messages, composer.getState().text)
    const { text = '', messageIds = [], attachmentIds: lostIds = [] } = returned.current ?? {}
    const arrived = conversation.messages.filter(
      (message) => messageIds.includes(rowKeyOf(message)) && !message.error && !message.sending,
    )
    if (!arrived.length) return
    takeBackFailureNotice()
    if (arrived.length === messageIds.length) {
      lostIds.forEach(attachments.remove)
      // Who comes back to the same words asks another question.
      returned.current = null
    }
    if (!text || composer.getState().text !== text) return
    composer.getState().setText('')
    // It came back with the words.
    edits.handleCancelQuote()
  })
  useEffect(() => withdraw(), [conversation.messages, returns])

  /** What is sent once more, or written on, need not stand there as failed. Other words are another question. */
  const forgetFailed = (message: ComposedMessage) => {
    const { messageIds = [], attachmentIds: lostIds = [], listedText } = returned.current ?? {}
    const text = trimTrailingWhitespace(message.text)
    const sentIds = attachmentIds(attachmentsOf(message))
    const hasSameFiles = lostIds.some((id) => sentIds.includes(id))
    let isSentAgain = false
    for (const { id, role, type, content, error } of conversation.messages) {
      // A message that has arrived meanwhile stays.
      const isFailed = Boolean(error) && isClientOnlyMessageId(id)
      // After a reload only its words tell which message the text in the field comes from.
      const hasOwnWords = Boolean(content) && (type === 'text' || content === listedText)
      const isSame = hasOwnWords ? rewritten.has(id) || content === text : hasSameFiles && messageIds.includes(id)
      // The refusal that stands below a failed question, in place of an answer, goes with it.
      if (role === 'user') isSentAgain = isFailed && isSame
      if (isFailed && isSentAgain) void conversation.deleteMessage?.(id)
    }
    returned.current = null
    rewritten.clear()
  }

  /** The composer lets go of what stands in the list. */
  const release = (message: ComposedMessage, ids: readonly string[]) => {
    setIsHandingOver(false)
    // Words that were written while pictures went up stay in the field.
    composer.getState().setText((current) => (current === message.text ? '' : current))
    edits.handleCancelQuote()
    edits.handleCancelEdit()
    if (!conversation.takeBack) nameSentFiles(draftKey, message.text, attachmentNames(attachmentsOf(message)))
    attachments.handOver(ids)
  }

  const deliver = async (
    message: ComposedMessage,
    send: (onShown: OnShown) => Promise<Undelivered | void>,
    letGo = release,
  ) => {
    const sent = attachmentsOf(message)
    let released: readonly string[] = []
    let isInField = letGo === release
    let lost: Undelivered | void
    try {
      lost = await send((ids = attachmentIds(sent)) => {
        released = [...released, ...ids]
        isInField = false
        letGo(message, ids)
      })
    } catch (failure) {
      appLogger.error('[Chat] Failed to send', { error: failureText(failure) })
      lost = { isTextLost: true, attachmentIds: released }
    }
    if (!lost) return
    const { isTextLost, isTold, attachmentIds: lostIds = [], messageIds = [] } = lost
    if (lostIds.length) attachments.takeBack(pickAttachments(sent, lostIds))
    const text = trimTrailingWhitespace(message.text)
    // Opened again after it was left, the page has another field.
    const written = isOpen.current ? composer.getState().text : readChatDraft(draftKey)?.text
    // Not every conversation shows failed messages in its list. Words that wait in the field may have been typed over.
    const isStillThere = isInField && written?.startsWith(text)
    const isOnlyCopy = !isStillThere && !messageIds.length
    const isBack = isTextLost && (await restoreDraftAfterFailure(draftKey, text, { isTold, isOnlyCopy }))
    if (isBack && message.quoted) edits.giveBackQuote(message.quoted)
    if (isTextLost || lostIds.length) {
      setReturns((count) => count + 1)
      returned.current = {
        text: isBack ? text : '',
        ...(isTextLost && !isBack && { listedText: text }),
        attachmentIds: lostIds,
        messageIds,
      }
    }
  }

  /** The page was closed before the question was asked: its words and files go back, and leave the conversation. */
  const takeBackAbandoned = useEffectEvent(async () => {
    for (const { text, textScope, quoted, storedIds, end, ...sent } of await takeAbandonedTurns(draftKey)) {
      if (await conversation.takeBack?.(storedIds)) {
        forgetUnsentText(textScope, text)
        attachments.receive(sent)
        await whenComposed()
        if (quoted) edits.handleQuote(quoted)
        // On a page that was left meanwhile they wait in its draft.
        if (!requestChatDraftRestore(draftKey, text))
          composer.getState().setText((written) => withEarlierWords(text, written))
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

  /** Attachments may wait here while they go up, and words until what they name is stored: nothing else can be sent until then. */
  const sendNow = async (message: ComposedMessage, onShown: OnShown, textScope = draftKey) => {
    const attached = attachmentsOf(message)
    const waits = attachmentIds(attached).length > 0
    const { text, quoted } = message
    const isStoredFirst = waits || (conversation.storesQuotes && quoted)
    const kept =
      conversation.takeBack && isStoredFirst ? keepTurn(draftKey, attached, text, textScope, quoted) : undefined
    let isShown = false
    if (waits) setIsHandingOver(true)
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
      // Not every conversation tells when it has taken the message over.
      if (!isShown && !lost?.isTextLost) onShown()
      return lost
    } finally {
      kept?.end()
      if (waits && !isShown) setIsHandingOver(false)
      setProgress(null)
    }
  }

  /** An older message gets other words. The edit stays open until the server has them. */
  const saveEdit = async (id: string, { text }: ComposedMessage) => {
    setIsHandingOver(true)
    try {
      await conversation.editMessage!(id, trimTrailingWhitespace(text))
      // Words that were written meanwhile keep the edit open.
      if (composer.getState().text !== text) return
      composer.getState().setText('')
      edits.handleCancelEdit()
    } catch (failure) {
      earlyToast.error(messageOf(failure, '修改失败，请重试'))
      // Deleted elsewhere: the words can still be sent as new ones.
      if (isNotFound(failure)) edits.handleDeleted(id)
    } finally {
      setIsHandingOver(false)
    }
  }

  const send = () => {
    const message = compose(composer.getState().text)
    const { editingMessageId } = edits
    const isResent = chooseRoad(message, { isEditing: editingMessageId !== null }) === 'resend'
    if (isResent && editingMessageId && conversation.editMessage) return saveEdit(editingMessageId, message)
    const failed = findFailed(conversation.messages, trimTrailingWhitespace(message.text))
    if (failed?.quotedMessage?.id === message.quoted?.id) message.turnId = failed?.turnId
    forgetFailed(message)
    return deliver(message, (onShown) => sendNow(message, onShown))
  }
  const sendVoice = (recording: VoiceRecordingResult) => {
    const message = compose('')
    const send = async (onShown: OnShown) => conversation.sendVoice?.(recording, { ...message, onShown })
    // What is being written, or written anew, stays as it is.
    return deliver(message, send, (_, ids) => {
      edits.handleCancelQuote()
      attachments.handOver(ids)
    })
  }
  /** What the user has sent on another page. What is being written here meanwhile stays as it is. */
  const sendFromElsewhere = async (handoff: ChatHandoff) => {
    const { prompt, voice, scene, images, files, directories, references } = handoff
    const attached = { images, files, directories, references }
    const chosen = { scene, skillSlugs: handoff.skillSlugs ?? skillSlugs }
    const letGo = (_: ComposedMessage, ids: readonly string[]) => {
      setIsHandingOver(false)
      attachments.handOver(ids)
    }
    const say = (message: ComposedMessage) =>
      deliver(message, (onShown) => sendNow(message, onShown, handoff.draftKey), letGo)
    attachments.receive(attached)
    if (!voice) {
      const saying = say({ ...attached, ...chosen, text: prompt })
      // From here on the message is kept as one of this chat's own.
      handoff.kept?.end()
      await saying
    } else {
      // What was written beside it comes first: the recording speaks of that.
      if (prompt) await say({ ...chosen, text: prompt })
      const message = { ...attached, ...chosen, text: '' }
      const saying = deliver(
        message,
        async (onShown) => conversation.sendVoice?.(voice, { ...message, onShown }),
        letGo,
      )
      handoff.kept?.end()
      await saying
    }
    settleChatHandoff(handoff)
  }

  return { isHandingOver, progress, send, sendVoice, sendFromElsewhere }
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

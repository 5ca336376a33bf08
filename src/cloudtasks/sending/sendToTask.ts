import { toast } from 'sonner'
import { storeTurn, namesOfUnstoredAttachments } from '@/chat/engine/attachments/draftAttachments'
import { attachmentIds } from '@/chat/engine/attachments/sentAttachments'
import type { ComposedMessage, Undelivered } from '@/chat/engine/Conversation'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { persistUserText, trimTrailingWhitespace } from '@/chat/engine/send/persistUserText'
import { attachmentsKey } from '@/chat/engine/send/storeMessageOnce'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import type { PendingMessage } from '../thread/pendingMessages'
import { newQueuedId, queuedTurnMessages } from './queuedTurnMessages'
import { textTurn } from './textTurn'
import {
  countUploaded,
  createAttachmentMessages,
  describeAttachments,
  uploadTurnAttachments,
  type TaskAttachment,
} from './uploadTurnAttachments'

/** A request to a cloud task. */
export interface TaskRequirement {
  content: string
  attachments: TaskAttachment[]
  /** The user's message is already in the conversation, so the server must not add it. */
  skipUserMessage: boolean
  sourceMessageId?: string
  /** The chat session in which the request's messages were stored. */
  sessionId?: string
}

/** A message or recording on its way to a task. */
export interface QueuedTurn {
  id: string
  displayMessages: ChatMessage[]
  /** The message was written while no round was running, so it can be sent at once. */
  isDue: boolean
  /** The message is a login code for a website, which the task has asked for. */
  isReply?: true
  /** How much of the message is stored on the device for a reload. Folders and very large files can't be stored. */
  onDevice?: 'whole' | 'partly'
  /** Only set for plain text: the copy on the device, from which the message is restored after a reload. */
  storedText?: PendingMessage
  /** Uploads and stores the parts of the message that the server doesn't have yet. Returns the request for the task. */
  prepare: () => Promise<TaskRequirement>
  /** Called when the message has been sent or removed. Deletes its object URLs and its copy on the device. */
  release: () => void
}

export interface TaskHost {
  sessionId?: string
  uploads: Pick<MediaUploads, 'uploadLivePhotoOrImage' | 'uploadVideo' | 'uploadFile' | 'uploadVoiceRecording'>
  /** Rejects if the task can't accept anything at the moment. */
  submit: (requirement: TaskRequirement) => Promise<unknown>
  /** A round is running, so the next message has to wait for its end. */
  isQueueing: boolean
  /** The message creates a new task, which starts at once and opens on its own page. */
  isNew?: boolean
  /** Adds a message to the queue. Recordings are always queued. */
  queue: (turn: QueuedTurn) => void
  /**
   * Requests that the task refused although their messages were already in the conversation. If the user sends the same
   * content again, these messages aren't added a second time. The key is the content.
   */
  refused?: Map<string, Promise<TaskRequirement>>
}

export const showQueuedNotice = () => toast.success('已加入待发送：本轮结束后自动发出')

/** Sends the user's text and attachments to a cloud task. */
export async function sendToTask(
  { sessionId, uploads, submit, isQueueing, isNew, queue, refused }: TaskHost,
  message: ComposedMessage,
): Promise<Undelivered> {
  const { quoted, references = [], onShown } = message
  const text = trimTrailingWhitespace(message.text)
  const uploaded = await uploadTurnAttachments(uploads, message)
  const hasFiles = countUploaded(uploaded) > 0
  const hasText = Boolean(text.trim())
  if (!hasText && !hasFiles && !references.length) {
    toast.error('图片/附件没发出去，请重试')
    return { isTextLost: true }
  }
  // Files that couldn't be uploaded stay in the composer, so that the user can try again. The task isn't created yet:
  // its page would open, and the user would no longer see these files.
  if (isNew && uploaded.failedIds.length) return { isTextLost: true, isFailureShown: true }
  const { images = [], files = [], directories = [] } = message
  const filesKey = attachmentsKey([...images, ...files, ...directories])
  const isSent = ({ id }: { id: string }) => !uploaded.failedIds.includes(id)
  const sent = {
    images: images.filter(isSent),
    files: files.filter(isSent),
    directories: directories.filter(isSent),
    references,
  }
  const sentIds = attachmentIds(sent)
  const isWords = !sentIds.length && !quoted
  const scope = chatScopeKey({ sessionId })
  // The composer deletes its stored copy of the attachments when the message is queued, so the queue stores its own.
  const kept = isQueueing && !isWords ? storeTurn(scope, sent, text, scope, quoted) : undefined
  const onStored = kept?.onStored ?? message.onStored
  const attachments = describeAttachments(uploaded, references)
  const store = async (): Promise<TaskRequirement> => {
    await createAttachmentMessages(uploaded, { sessionId, filesKey, onStored })
    const { primaryMessageId, skipUserMessage } = await persistUserText({
      userContent: text,
      tempUserMessageId: `user-temp-${Date.now()}`,
      quoted,
      references,
      hasText,
      hasLocalAttachments: hasFiles,
      attachmentsKey: filesKey,
      sessionId,
      insertIntoMessages: false,
      persistQuotedText: Boolean(quoted),
      onStored,
      setMessages: () => undefined,
    })
    return {
      content: text,
      attachments,
      sessionId,
      skipUserMessage: skipUserMessage || hasFiles || references.length > 0,
      ...(hasText && skipUserMessage && { sourceMessageId: primaryMessageId }),
    }
  }
  const contents = JSON.stringify([text, quoted?.id, attachments])
  let stored = refused?.get(contents)
  refused?.delete(contents)
  const prepare = () => (stored ??= store())

  onShown?.(sentIds)
  if (isQueueing) {
    const id = newQueuedId()
    if (isWords) queue(textTurn({ id, content: text, attachments: [], createdAt: new Date().toISOString() }))
    else {
      const displayMessages = queuedTurnMessages({ ...message, text }, uploaded)
      const onDevice = namesOfUnstoredAttachments(sent).length ? 'partly' : 'whole'
      queue({ id, displayMessages, isDue: false, onDevice, prepare, release: () => kept?.end() })
    }
    showQueuedNotice()
    return {}
  }
  try {
    await submit(await prepare())
    return {}
  } catch (failure) {
    const error = failureText(failure)
    // The page of the task shows its state, so these refusals aren't errors.
    const isRefused = /任务执行中|任务已结束/.test(error)
    if (isRefused) appLogger.info('[Task] 需求未入队（任务状态不允许）', { error })
    else appLogger.error('[Task] Failed to enqueue requirement', { error })
    if (stored) refused?.set(contents, stored)
    return { isTextLost: true, isFailureShown: true, attachmentIds: sentIds }
  }
}

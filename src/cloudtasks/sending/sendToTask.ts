import { toast } from 'sonner'
import { attachmentIds } from '@/chat/engine/attachments/sentAttachments'
import type { ComposedMessage, Undelivered } from '@/chat/engine/Conversation'
import { persistUserText, trimTrailingWhitespace } from '@/chat/engine/persistUserText'
import { questionAttachments } from '@/chat/engine/send/questionAttachments'
import type { ChatMessage } from '@/chat/engine/types'
import { sendVoice } from '@/chat/engine/voiceMessages/sendVoice'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import { newQueuedId, queuedTurnMessages } from './queuedTurnMessages'
import {
  countUploaded,
  createAttachmentMessages,
  describeAttachments,
  uploadTurnAttachments,
  type TaskAttachment,
} from './uploadTurnAttachments'

/** What the user asks of a cloud task. */
export interface TaskRequirement {
  content: string
  attachments: TaskAttachment[]
  /** The user's message stands in the conversation already. */
  skipUserMessage: boolean
  sourceMessageId?: string
  voice?: true
}

/** A turn that waits until the running one has ended. */
export interface QueuedTurn {
  id: string
  displayMessages: ChatMessage[]
  send: () => Promise<void>
}

export interface TaskHost {
  sessionId?: string
  uploads: Pick<MediaUploads, 'uploadLivePhotoOrImage' | 'uploadVideo' | 'uploadFile' | 'uploadVoiceRecording'>
  /** Fails when the task takes nothing at the moment. */
  submit: (requirement: TaskRequirement) => Promise<unknown>
  /** There while a turn runs: the next one waits for its end. */
  queue?: (turn: QueuedTurn) => void
  /** Refused turns whose messages stand in the conversation already, by what they hold: sent again they make none. */
  refused?: Map<string, Promise<TaskRequirement>>
}

/** Gives a cloud task what was composed, or said. Use it as `send` and `sendVoice` of the task's conversation. */
export async function sendToTask(
  { sessionId, uploads, submit, queue, refused }: TaskHost,
  message: ComposedMessage,
  recording?: VoiceRecordingResult,
): Promise<Undelivered> {
  const { quoted, references = [], onShown } = message
  const text = recording ? '' : trimTrailingWhitespace(message.text)
  const uploaded = await uploadTurnAttachments(uploads, message)
  const hasFiles = countUploaded(uploaded) > 0
  const hasText = Boolean(text.trim())
  if (!hasText && !recording && !hasFiles && !references.length) {
    toast.error('图片/附件没发出去，请重试')
    return { isTextLost: true }
  }
  const { images = [], files = [], directories = [] } = message
  const sentIds = attachmentIds({ images, files, directories, references }).filter(
    (id) => !uploaded.failedIds.includes(id),
  )
  const attachments = describeAttachments(uploaded, references)

  const clientId = generateUuid()
  const speak = async (voice: VoiceRecordingResult): Promise<TaskRequirement> => {
    const { message: said } = await sendVoice(silentChat(uploads), voice, {
      sessionId,
      clientId,
      question: questionAttachments({ references }),
      onlyNow: true,
    })
    if (!said) throw new Error('语音发送失败，请重试')
    const content = said.content || said.voiceText || ''
    return { content, attachments, skipUserMessage: true, sourceMessageId: said.id, voice: true }
  }
  const write = async (): Promise<TaskRequirement> => {
    const { primaryMessageId, skipUserMessage } = await persistUserText({
      userContent: text,
      tempUserMessageId: `user-temp-${Date.now()}`,
      quoted,
      references,
      hasText,
      hasLocalAttachments: hasFiles,
      sessionId,
      insertIntoMessages: false,
      persistQuotedText: Boolean(quoted),
      setMessages: () => undefined,
    })
    return {
      content: text,
      attachments,
      skipUserMessage: skipUserMessage || hasFiles || references.length > 0,
      ...(hasText && skipUserMessage && { sourceMessageId: primaryMessageId }),
    }
  }
  // What was said has no second take with the same words.
  const contents = recording ? '' : JSON.stringify([text, quoted?.id, attachments])
  let requirement = refused?.get(contents)
  let filesShown: Promise<void> | undefined
  const store = async () => {
    filesShown ??= createAttachmentMessages(uploaded, sessionId)
    await filesShown
    return recording ? speak(recording) : write()
  }
  const send = async () => {
    // A queued turn that was refused is sent again, and stands in the conversation already.
    requirement ??= store()
    requirement.catch(() => {
      requirement = undefined
    })
    const made = await requirement
    if (contents && made.skipUserMessage) refused?.set(contents, requirement)
    await submit(made)
    refused?.delete(contents)
  }

  onShown?.(sentIds)
  if (queue) {
    queue({ id: newQueuedId(), displayMessages: queuedTurnMessages({ ...message, text }, uploaded, recording), send })
    toast.success('已加入待发送：本轮结束后自动发出')
    return {}
  }
  try {
    await send()
    return {}
  } catch (failure) {
    const error = failureText(failure)
    if (recording) toast.error('语音发送失败，请重试')
    // The task's own page says what state it is in.
    const isRefused = /任务执行中|任务已结束/.test(error)
    if (isRefused) appLogger.info('[Task] 需求未入队（任务状态不允许）', { error })
    else appLogger.error('[Task] Failed to enqueue requirement', { error })
    return { isTextLost: true, isTold: true, attachmentIds: sentIds }
  }
}

/** The task's page shows its own messages. */
const silentChat = ({ uploadVoiceRecording }: Pick<MediaUploads, 'uploadVoiceRecording'>) => ({
  setMessages: () => undefined,
  scrollToBottomOnSend: () => undefined,
  uploadVoiceRecording,
})

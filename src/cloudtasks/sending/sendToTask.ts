import { toast } from 'sonner'
import { toReferencePayload } from '@/chat/engine/attachments/referencedMedia'
import { attachmentIds } from '@/chat/engine/attachments/sentAttachments'
import type { ComposedMessage, Undelivered } from '@/chat/engine/Conversation'
import { isSttPlaceholderText } from '@/chat/engine/messages/speechResults'
import { persistUserText, trimTrailingWhitespace } from '@/chat/engine/persistUserText'
import type { ChatMessage } from '@/chat/engine/types'
import { transcribeVoice } from '@/chat/engine/voiceMessages/transcribeVoice'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { MessageApi } from '@/services/MessageApi'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import { newQueuedId, queuedTurnMessages } from './queuedTurnMessages'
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
  /** The user's message stands in the conversation already. */
  skipUserMessage: boolean
  sourceMessageId?: string
  /** Where its messages were stored. */
  sessionId?: string
}

/** A message or recording on its way to a task. */
export interface QueuedTurn {
  id: string
  displayMessages: ChatMessage[]
  /** No round runs that it would have to wait for. */
  isDue: boolean
  /** It answers the task's login. */
  isReply?: true
  /** Stores its messages, once however often it is tried, and gives what the task is to be told. */
  prepare: () => Promise<TaskRequirement>
  /** Frees the recording's address once the turn has left the screen. */
  release: () => void
}

export interface TaskHost {
  sessionId?: string
  uploads: Pick<MediaUploads, 'uploadLivePhotoOrImage' | 'uploadVideo' | 'uploadFile' | 'uploadVoiceRecording'>
  /** Fails when the task takes nothing at the moment. */
  submit: (requirement: TaskRequirement) => Promise<unknown>
  /** A round runs: the next turn waits for its end. */
  isQueueing: boolean
  /** Takes turns that wait, and every recording: it is shown and kept until the task has it. */
  queue: (turn: QueuedTurn) => void
  /** Refused turns whose messages stand in the conversation already, by what they hold: sent again they make none. */
  refused?: Map<string, Promise<TaskRequirement>>
}

/** Gives a cloud task what was composed, or said. Use it as `send` and `sendVoice` of the task's conversation. */
export async function sendToTask(
  { sessionId, uploads, submit, isQueueing, queue, refused }: TaskHost,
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
  const speak = async ({ blob, duration }: VoiceRecordingResult): Promise<TaskRequirement> => {
    const { id: audioFileId, url: audioUrl } = await uploads.uploadVoiceRecording(blob, duration)
    const stored = await MessageApi.createVoice({
      clientId,
      audioFileId,
      audioUrl,
      duration,
      source: 'chat',
      sessionId,
      references: references.length ? toReferencePayload(references) : undefined,
      clientHandledStt: true,
    })
    const said = await transcribeVoice(stored as unknown as ChatMessage, audioFileId, () => undefined)
    const content = said.content || said.voiceText || ''
    if (isSttPlaceholderText(content)) throw new Error('没有听清这段语音，请重试')
    return { content, attachments, skipUserMessage: true, sourceMessageId: said.id, sessionId }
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
      sessionId,
      skipUserMessage: skipUserMessage || hasFiles || references.length > 0,
      ...(hasText && skipUserMessage && { sourceMessageId: primaryMessageId }),
    }
  }
  // Two recordings are never the same request.
  const contents = recording ? '' : JSON.stringify([text, quoted?.id, attachments])
  let requirement = refused?.get(contents)
  refused?.delete(contents)
  let filesShown: Promise<void> | undefined
  const store = async () => {
    filesShown ??= createAttachmentMessages(uploaded, sessionId)
    await filesShown
    return recording ? speak(recording) : write()
  }
  const prepare = async () => {
    requirement ??= store()
    requirement.catch(() => {
      requirement = undefined
    })
    return requirement
  }

  onShown?.(sentIds)
  if (recording || isQueueing) {
    queue({
      id: newQueuedId(),
      displayMessages: queuedTurnMessages({ ...message, text }, uploaded, recording),
      isDue: !isQueueing,
      prepare,
      release: () => recording && URL.revokeObjectURL(recording.url),
    })
    if (isQueueing) toast.success('已加入待发送：本轮结束后自动发出')
    return {}
  }
  try {
    await submit(await prepare())
    return {}
  } catch (failure) {
    const error = failureText(failure)
    // The task's own page says what state it is in.
    const isRefused = /任务执行中|任务已结束/.test(error)
    if (isRefused) appLogger.info('[Task] 需求未入队（任务状态不允许）', { error })
    else appLogger.error('[Task] Failed to enqueue requirement', { error })
    if (requirement) refused?.set(contents, requirement)
    return { isTextLost: true, isTold: true, attachmentIds: sentIds }
  }
}

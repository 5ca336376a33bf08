import { releasePreviews } from '@/chat/engine/attachments/pendingAttachments'
import { toReferencePayload } from '@/chat/engine/attachments/referencedMedia'
import { attachmentIds } from '@/chat/engine/attachments/sentAttachments'
import type { ComposedMessage } from '@/chat/engine/Conversation'
import { isSttPlaceholderText } from '@/chat/engine/messages/speechResults'
import { attachmentsKey } from '@/chat/engine/send/storeMessageOnce'
import type { ChatMessage } from '@/chat/engine/types'
import { transcribeVoice } from '@/chat/engine/voiceMessages/transcribeVoice'
import { generateUuid } from '@/core/storage/generateUuid'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { MessageApi } from '@/services/MessageApi'
import { newQueuedId, queuedTurnMessages } from './queuedTurnMessages'
import { showQueuedNotice, type TaskHost, type TaskRequirement } from './sendToTask'
import {
  createAttachmentMessages,
  describeAttachments,
  NO_UPLOADS,
  uploadTurnAttachments,
} from './uploadTurnAttachments'

/**
 * Adds a recording and its attachments to the task's queue. If an attachment can't be uploaded, the recording isn't
 * sent either, because the user may talk about the attachment. The queue shows both until the task has received them.
 */
export function sendRecordingToTask(
  { sessionId, uploads, isQueueing, queue }: Omit<TaskHost, 'submit'>,
  { images = [], files = [], directories = [], references = [], onShown }: ComposedMessage,
  { blob, url, duration }: VoiceRecordingResult,
): void {
  const clientId = generateUuid()
  const filesKey = attachmentsKey([...images, ...files, ...directories])
  let uploaded = NO_UPLOADS
  let left = attachmentIds({ images, files, directories, references: [] })
  let filesShown: Promise<void> | undefined

  const uploadLeft = async () => {
    const isLeft = ({ id }: { id: string }) => left.includes(id)
    const more = await uploadTurnAttachments(uploads, {
      images: images.filter(isLeft),
      files: files.filter(isLeft),
      directories: directories.filter(isLeft),
    })
    left = more.failedIds
    uploaded = {
      images: [...uploaded.images, ...more.images],
      videos: [...uploaded.videos, ...more.videos],
      documents: [...uploaded.documents, ...more.documents],
      directories: [...uploaded.directories, ...more.directories],
      failedIds: left,
    }
    if (left.length) throw new Error('附件没有发出去，请重试')
  }
  /**
   * After a failure, the next call continues where the last one stopped. The server recognises the voice message by its
   * `clientId`, so it isn't stored twice.
   */
  const prepare = async (): Promise<TaskRequirement> => {
    await uploadLeft()
    const { id: audioFileId, url: audioUrl } = await uploads.uploadVoiceRecording(blob, duration)
    filesShown ??= createAttachmentMessages(uploaded, { sessionId, filesKey })
    await filesShown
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
    const { id, content } = await transcribeVoice(stored as unknown as ChatMessage, audioFileId, () => undefined)
    if (!content || isSttPlaceholderText(content)) throw new Error('没有听清这段语音，请重试')
    const attachments = describeAttachments(uploaded, references)
    return { content, attachments, skipUserMessage: true, sourceMessageId: id, sessionId }
  }
  const previews = {
    ...NO_UPLOADS,
    images: images.map(({ id, url: preview }) => ({ id, url: preview })),
    documents: [...files, ...directories].map(({ id, name }) => ({ id, url: '', filename: name })),
  }
  queue({
    id: newQueuedId(),
    displayMessages: queuedTurnMessages({ text: '', references }, previews, { blob, url, duration }),
    isDue: !isQueueing,
    prepare,
    release() {
      URL.revokeObjectURL(url)
      releasePreviews([...images, ...files])
    },
  })
  if (isQueueing) showQueuedNotice()
  onShown?.(attachmentIds({ images, files, directories, references }))
}

import { releasePreviews, type PendingFile, type PendingImage } from '@/chat/engine/attachments/pendingAttachments'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import type { ComposedMessage } from '@/chat/engine/Conversation'
import {
  classifySttResult,
  isSttPlaceholderText,
  STT_FAILED_TEXT,
  STT_NO_SPEECH_TEXT,
} from '@/chat/engine/messages/speechResults'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import type { GroupMessage, GroupMessageInput } from '@/services/GroupsApi'
import type { MediaUploads } from '@/services/uploads/mediaUploads'

type Post = (message: GroupMessageInput) => Promise<GroupMessage>

const VIDEO_NAME = /\.(mp4|m4v|mov|webm|avi|mkv|3gp|ogv|ts)$/i

const isGroupVideoFile = ({ type, name }: Pick<File, 'type' | 'name'>): boolean =>
  type.startsWith('video/') || VIDEO_NAME.test(name)

/**
 * Sends the composer's attachments one after the other, so that they appear in the group in the same order. Each one is
 * removed from the composer when it has arrived. The first failure stops the rest. Returns the question to ask the
 * assistant about them.
 */
export async function sendGroupAttachments(
  message: ComposedMessage,
  uploads: Pick<MediaUploads, 'uploadLivePhotoOrImage' | 'uploadVideo' | 'uploadFile'>,
  post: Post,
): Promise<string | undefined> {
  const { images = [], files = [], onArrived, onProgress, signalOf } = message
  const arrived = (item: PendingImage | PendingFile) => {
    onArrived?.(item.id)
    releasePreviews([item])
  }
  let hasImage = false
  for (const image of images) {
    onProgress?.(image.id)
    const signal = signalOf?.(image.id)
    const uploaded = await uploads
      .uploadLivePhotoOrImage(image.file, { ...image, signal })
      .catch((failure: unknown) => {
        if (!signal?.aborted) throw failure
      })
    // The user has removed the picture from the composer.
    if (!uploaded || signal?.aborted) continue
    await post({ type: 'image', imageFileId: uploaded.image.id })
    arrived(image)
    hasImage = true
  }
  let hasVideo = false
  for (const item of files) {
    const { id, name, file } = item
    const isVideo = isGroupVideoFile(file)
    const report = (percent: number) => onProgress?.(id, Math.round(percent))
    report(0)
    const uploaded = await (isVideo
      ? uploads.uploadVideo(file, report)
      : uploads.uploadFile(file, { onProgress: report }))
    await post({ type: isVideo ? 'video' : 'file', fileId: uploaded.id, content: name })
    arrived(item)
    hasVideo ||= isVideo
  }
  if (hasImage) return '看看我刚发的图片'
  if (hasVideo) return '看看我刚发的视频'
  return files.length ? '看看我刚发的文件' : undefined
}

/** Converts files of the drive to messages. Audio files and web pages can't be sent to a group. */
export const driveItemsToGroupInputs = (items: readonly ReferencedMedia[]): GroupMessageInput[] =>
  items.flatMap(({ fileId, type, filename }): GroupMessageInput[] => {
    if (type === 'image') return [{ type, imageFileId: fileId }]
    return type === 'video' || type === 'file' ? [{ type, fileId, content: filename }] : []
  })

/**
 * Transcribes a voice message. If no speech is recognised, this returns a text that says so. If the request fails, it
 * returns undefined.
 */
async function wordsIn(audioFileId: string): Promise<string | undefined> {
  try {
    const heard = await AiApi.speechToText({ audioFileId, language: 'zh' })
    const result = classifySttResult(heard)
    if (result === 'ok') return heard.text?.trim() || undefined
    return result === 'no_content' ? STT_NO_SPEECH_TEXT : STT_FAILED_TEXT
  } catch (failure) {
    appLogger.warn('[Groups] 语音转写失败，仅发送语音', { error: failureText(failure) })
    return undefined
  }
}

/** Uploads and sends a voice message. Returns the question to ask the assistant about it. */
export async function sendGroupVoice(
  { blob, duration }: VoiceRecordingResult,
  quotedMessageId: string | undefined,
  uploads: Pick<MediaUploads, 'uploadVoiceRecording'>,
  post: Post,
): Promise<{ content: string; messageId: string }> {
  const { id: audioFileId } = await uploads.uploadVoiceRecording(blob, duration)
  const words = await wordsIn(audioFileId)
  const sent = await post({
    type: 'voice',
    audioFileId,
    duration: Math.round(duration),
    voiceText: words,
    content: words,
    quotedMessageId,
  })
  const isHeard = words && !isSttPlaceholderText(words)
  return { content: isHeard ? words : '请听一下我刚发的语音并回复', messageId: sent.id }
}

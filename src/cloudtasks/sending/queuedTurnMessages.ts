import type { ComposedMessage } from '@/chat/engine/Conversation'
import { directoryCard } from '@/chat/engine/send/directoryCard'
import type { ChatFile, ChatMessage, ChatReference } from '@/chat/engine/types'
import type { UploadRecord } from '@/core/upload/uploadRequest'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { UploadedAttachments } from './uploadTurnAttachments'

let made = 0

export const newQueuedId = (kind = ''): string => `task-queued-${kind && `${kind}-`}${Date.now()}-${made++}`

const fileOf = ({ id, filename, size, mimeType, duration }: UploadRecord): ChatFile => ({
  id,
  filename,
  size,
  mimeType,
  duration: duration ?? undefined,
})

/** The chat messages that show the user's text, recording and attachments while they are queued. */
export function queuedTurnMessages(
  { text, quoted, references }: ComposedMessage,
  { images, videos, documents, directories }: UploadedAttachments,
  voice?: VoiceRecordingResult,
): ChatMessage[] {
  const now = new Date().toISOString()
  const row = (kind: string) => ({ id: newQueuedId(kind), role: 'user' as const, timestamp: now, createdAt: now })
  const shownReferences = references?.length ? { references: references as unknown as ChatReference[] } : {}
  const messages: ChatMessage[] = []
  if (voice) {
    const message = row('voice')
    const { url: audioUrl, duration } = voice
    messages.push({ ...message, ...shownReferences, type: 'voice', audioFileId: message.id, audioUrl, duration })
  } else if (text || quoted || references?.length) {
    const quote = quoted && { quotedMessage: quoted, quotedMessageId: quoted.id }
    messages.push({ ...row('text'), ...shownReferences, ...quote, type: 'text', content: text })
  }
  if (images.length) {
    const imageFileIds = images.map(({ id }) => id)
    messages.push({
      ...row('image'),
      type: 'image',
      content: '',
      imageFileIds,
      imageUrls: images.map(({ url }) => url),
    })
  }
  for (const video of videos)
    messages.push({
      ...row('video'),
      type: 'video',
      content: '',
      videoFileId: video.id,
      videoUrl: video.url,
      duration: video.duration ?? undefined,
      videoFile: fileOf(video),
    })
  for (const file of documents)
    messages.push({ ...row('file'), type: 'file', fileFileId: file.id, fileUrl: file.url, fileFile: fileOf(file) })
  for (const directory of directories)
    messages.push({ ...row('directory'), type: 'card', card: directoryCard(directory) })
  return messages
}

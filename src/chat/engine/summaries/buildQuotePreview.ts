import type { ChatMessage } from '../types'
import { describeMessage } from './messageTexts'

/** The message that another one answers, as it was then. */
export type QuotePreview = Partial<ChatMessage> & { authorName?: string; mediaUrl?: string }

const WITHOUT_WORDS: Partial<Record<ChatMessage['type'], string>> = {
  image: '[图片]',
  video: '[视频]',
  file: '[文件]',
  audio: '[音频]',
  voice: '[语音]',
  location: '[位置]',
  card: '[卡片]',
  share: '[分享]',
}

export function buildQuotePreview(message: ChatMessage, authorName?: string): QuotePreview {
  const { id, role, type, timestamp, imageFile, videoFile } = message
  const picture = type === 'image' ? message.imageUrl || message.imageUrls?.[0] : undefined
  const thumbnailUrl =
    type === 'image'
      ? picture || imageFile?.thumbnailUrl
      : type === 'video'
        ? message.thumbnailUrl || videoFile?.thumbnailUrl
        : undefined
  const mediaUrl = type === 'video' ? message.videoUrl : picture
  return {
    id,
    role,
    type,
    content: describeMessage(message).trim() || (WITHOUT_WORDS[type] ?? '[消息]'),
    timestamp,
    authorName,
    ...(thumbnailUrl && { thumbnailUrl }),
    ...(mediaUrl && { mediaUrl }),
  }
}

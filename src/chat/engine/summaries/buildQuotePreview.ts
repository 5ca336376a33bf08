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

const wordsForKind = (type: string = ''): string => WITHOUT_WORDS[type as ChatMessage['type']] ?? '[消息]'

/** Names what was quoted by its kind alone: its picture and its name are not to be seen any more. */
export const withoutWhatWasQuoted = <Quote extends { type?: string }>(
  quote: Quote & Pick<QuotePreview, 'thumbnailUrl' | 'mediaUrl'>,
): Quote => ({ ...quote, content: wordsForKind(quote.type), thumbnailUrl: undefined, mediaUrl: undefined })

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
    content: describeMessage(message).trim() || wordsForKind(type),
    timestamp,
    authorName,
    ...(thumbnailUrl && { thumbnailUrl }),
    ...(mediaUrl && { mediaUrl }),
  }
}

/** A quote as it is drawn: the server sends the whole message in place of a preview. */
export const previewOfQuote = (quote: QuotePreview): QuotePreview => ({
  ...buildQuotePreview(quote as ChatMessage, quote.authorName),
  ...(quote.thumbnailUrl && { thumbnailUrl: quote.thumbnailUrl }),
})

import type { ChatMessage } from '../types'
import { describeMessage } from './messageTexts'

/** A quoted message, as it was when the user quoted it. */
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

/** Removes the content of a quote, which may be private. Only the type of the quoted message stays, such as [图片]. */
export const withoutQuotedContent = <Quote extends { type?: string }>(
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

/** Shortens a quote to its preview, because the server may have sent the whole quoted message. */
export const previewOfQuote = (quote: QuotePreview): QuotePreview => ({
  ...buildQuotePreview(quote as ChatMessage, quote.authorName),
  ...(quote.thumbnailUrl && { thumbnailUrl: quote.thumbnailUrl }),
})

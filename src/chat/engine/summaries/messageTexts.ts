import { stripChatTokens } from '@/chat/engine/messages/chatTokens'
import type { ChatMessage } from '@/chat/engine/types'
import { dayName } from '@/core/text/calendarDays'
import { formatClockTime, formatDateKey, formatDateTime, messageTimestampToDate } from '@/core/text/dateTexts'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'

/** When a message was written, as an ISO time; greetings have no time. */
export function messageTimeOf({ shownAt, createdAt, timestamp = '' }: ChatMessage): string {
  if (shownAt) return shownAt
  if (createdAt) return createdAt
  // Until the server answers, a message carries only the time of day.
  return /^\d{1,2}:\d{2}/.test(timestamp) ? messageTimestampToDate({ timestamp }).toISOString() : timestamp
}

/** Messages of one minute share it; the later ones show no time of their own. */
export const messageMinuteKey = (time: string): string => formatDateTime(time)

/** 09:07, 昨天 09:07, 3月5日 09:07, and with its year when that is another one. */
export function formatMessageTime(time: string, today: string): string {
  const name = dayName(formatDateKey(time), today)
  return name === '今天' ? formatClockTime(time) : `${name} ${formatClockTime(time)}`.trim()
}

/** The words that the user wrote, or what is shown of those that were spoken. */
export const wordsOf = ({ type, content, voiceText }: ChatMessage): string =>
  (type === 'voice' && !content ? voiceText : content) ?? ''

/** A message in plain words, as far as it has any. */
export function describeMessage(message: ChatMessage): string {
  const { type, content = '', fileFile, videoFile, locationName, address, share } = message
  const words = stripChatTokens(content)
  switch (type) {
    case 'text':
    case 'bot':
      return words
    case 'voice':
      return message.privacyLocked ? '' : wordsOf(message)
    case 'file':
      return words || (fileFile?.filename ?? '')
    case 'video':
      return words || (videoFile?.filename ?? '')
    case 'location':
      return locationName || address || content
    case 'share':
      return share?.title ?? content
    default:
      return content
  }
}

/** A quoted message in plain words; a picture that is shown needs none. */
export function quotedWords(quote: { type?: string; content?: string; thumbnailUrl?: string }): string {
  const { type, content = '', thumbnailUrl } = quote
  const words = maskSecretsInText(markdownToPlainText(content))
  return type === 'image' && thumbnailUrl && words === '[图片]' ? '' : words
}

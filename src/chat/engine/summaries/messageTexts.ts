import { stripChatTokens } from '@/chat/engine/messages/chatTokens'
import { isSttNotice } from '@/chat/engine/messages/speechResults'
import type { ChatMessage } from '@/chat/engine/types'
import { dayName } from '@/core/text/calendarDays'
import { formatClockTime, formatDateKey, formatDateTime, messageTimestampToDate } from '@/core/text/dateTexts'

/** Returns the time of a message in ISO format. For a greeting, which has no time, it returns 刚刚. */
export function messageTimeOf({ shownAt, createdAt, timestamp = '' }: ChatMessage): string {
  if (shownAt) return shownAt
  if (createdAt) return createdAt
  // Until the server has stored a message, `timestamp` is only a time of day, so today's date is added.
  return /^\d{1,2}:\d{2}/.test(timestamp) ? messageTimestampToDate({ timestamp }).toISOString() : timestamp
}

/** Messages of the same minute have the same key. Only the first of them shows its time. */
export const messageMinuteKey = (time: string): string => formatDateTime(time)

/** Returns for example 09:07, 昨天 09:07 or 3月5日 09:07. The year is added if it isn't the current one. */
export function formatMessageTime(time: string, today: string): string {
  const name = dayName(formatDateKey(time), today)
  return name === '今天' ? formatClockTime(time) : `${name} ${formatClockTime(time)}`.trim()
}

/**
 * Returns the text of a message. For a voice message without corrected text, this is the transcript. If there is none,
 * the message only has a status, such as 识别失败. That is not the user's text, so the result is empty.
 */
export function textOfMessage({ type, content = '', voiceText }: ChatMessage): string {
  if (type !== 'voice') return content
  const text = content || (voiceText ?? '')
  return isSttNotice(text) ? '' : text
}

/** Describes a message as plain text. Returns an empty string if there is nothing to describe. */
export function describeMessage(message: ChatMessage): string {
  const { type, content = '', fileFile, videoFile, locationName, address, share } = message
  const words = stripChatTokens(content)
  switch (type) {
    case 'text':
    case 'bot':
      return words
    case 'voice':
      return message.privacyLocked ? '' : textOfMessage(message)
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

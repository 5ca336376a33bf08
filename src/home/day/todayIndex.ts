import { messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { formatDateKey } from '@/core/text/dateTexts'

/**
 * The index of today's first message. The greeting has no time, so it counts for the day on which the page was mounted.
 */
export function todayIndex(messages: readonly ChatMessage[], today: string, openedOn: string): number {
  const at = messages.findIndex((message) => (formatDateKey(messageTimeOf(message)) || openedOn) === today)
  return at < 0 ? messages.length : at
}

import { messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { formatDateKey } from '@/core/text/dateTexts'

/** Where today begins in a conversation. Its greeting has no time: it was said on the day on which the home was opened. */
export function todayIndex(messages: readonly ChatMessage[], today: string, openedOn: string): number {
  const at = messages.findIndex((message) => (formatDateKey(messageTimeOf(message)) || openedOn) === today)
  return at < 0 ? messages.length : at
}

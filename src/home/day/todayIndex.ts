import { messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { formatDateKey } from '@/core/text/dateTexts'

/** Where today begins in a conversation. A message without a readable time has only just been written. */
export function todayIndex(messages: readonly ChatMessage[], today: string): number {
  const at = messages.findIndex((message) => {
    const day = formatDateKey(messageTimeOf(message))
    return !day || day === today
  })
  return at < 0 ? messages.length : at
}

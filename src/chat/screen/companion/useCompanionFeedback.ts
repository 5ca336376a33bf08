import { useEffect, useRef } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { createCompanionFeedback } from '@/companion/companionCues'

/**
 * For conversations without replies, such as the jottings: the companion reacts when a sent message has been saved or
 * has failed.
 */
export function useCompanionFeedback({ messages, stop }: Pick<Conversation, 'messages' | 'stop'>): void {
  const pending = useRef(new Map<string, ReturnType<typeof createCompanionFeedback>>())
  const isAnswered = stop !== undefined
  useEffect(() => {
    if (isAnswered) return
    const feedbacks = pending.current
    for (const [key, giveFeedback] of feedbacks) {
      const message = messages.find((each) => rowKeyOf(each) === key)
      if (message?.sending) continue
      feedbacks.delete(key)
      giveFeedback(message && !message.error ? 'save' : 'notice')
    }
    for (const message of messages)
      if (message.sending && !feedbacks.has(rowKeyOf(message)))
        feedbacks.set(rowKeyOf(message), createCompanionFeedback('notes'))
  }, [messages, isAnswered])
}

import { useEffect, useRef } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { createCompanionFeedback } from '@/companion/companionCues'

/**
 * In a conversation without answers, such as the notes, the companion reacts when a message has been saved or has
 * failed. Each message is followed from the moment it is shown as sending until it has arrived, is marked as failed, or
 * is back in the composer.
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

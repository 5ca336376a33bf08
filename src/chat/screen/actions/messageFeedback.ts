import { create } from 'zustand'
import type { ChatMessage } from '@/chat/engine/types'
import { endsWithSession } from '@/core/session/sessionEnd'
import { MessageApi } from '@/services/MessageApi'

export interface MessageRating {
  rating?: 'like' | 'dislike' | 'none'
  /** Keys of `FEEDBACK_REASONS`. */
  reasons?: string[]
  comment?: string
}

/** What was rated since the app started. A list that is loaded anew may still bring the rating from before. */
const useRatings = create<Record<string, MessageRating>>()(() => ({}))
endsWithSession(useRatings)

export const useMessageRating = ({ id, feedback }: Pick<ChatMessage, 'id' | 'feedback'>): MessageRating =>
  useRatings((ratings) => ratings[id] ?? (feedback as MessageRating | null | undefined)) ?? {}

export async function rateMessage(id: string, rating: MessageRating): Promise<void> {
  const saved = await MessageApi.setFeedback<MessageRating>(id, rating)
  useRatings.setState({ [id]: saved })
}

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

/**
 * Ratings given since the app started, by message id. They take precedence over a reloaded list, whose ratings may be
 * older.
 */
const useRatings = create<Record<string, MessageRating>>()(() => ({}))
endsWithSession(useRatings)

export const useMessageRating = ({ id, feedback }: Pick<ChatMessage, 'id' | 'feedback'>): MessageRating =>
  useRatings((ratings) => ratings[id] ?? (feedback as MessageRating | null | undefined)) ?? {}

export const RATING_FAILED = '反馈提交失败，请稍后重试'

export async function rateMessage(id: string, rating: MessageRating): Promise<void> {
  const saved = await MessageApi.setFeedback<MessageRating>(id, rating)
  useRatings.setState({ [id]: saved })
}

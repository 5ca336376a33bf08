import { create } from 'zustand'
import type { ChatCardData } from './types'

interface ChatCardStore {
  /** Cards by type and key. The text of a reply refers to them by tokens such as `[[card:goal:id]]`. */
  cards: Record<string, ChatCardData>
  clear(): void
}

export const useChatCardStore = create<ChatCardStore>()((set) => ({
  cards: {},
  clear: () => set({ cards: {} }),
}))

export const chatCardStoreKey = (type: string, key: string): string => `${type}:${key}`

/** Stores a card under its own id. A card without an id is ignored, because no message could refer to it. */
export const putChatCard = (card: ChatCardData): void =>
  putChatCardWithKey(card.type, card.id || card.discussionId || '', card)

export function putChatCardWithKey(type: string, key: string, card: ChatCardData): void {
  if (!type || !key) return
  useChatCardStore.setState(({ cards }) => ({ cards: { ...cards, [chatCardStoreKey(type, key)]: card } }))
}

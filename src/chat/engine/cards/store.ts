import { create } from 'zustand'
import type { ChatCardData } from './types'

interface ChatCardStore {
  /** Cards by kind and key: what a mark in a reply's text stands for. */
  cards: Record<string, ChatCardData>
  clear(): void
}

export const useChatCardStore = create<ChatCardStore>()((set) => ({
  cards: {},
  clear: () => set({ cards: {} }),
}))

export const chatCardStoreKey = (type: string, key: string): string => `${type}:${key}`

/** Keeps a card under its own id; one without an id cannot be referred to. */
export const putChatCard = (card: ChatCardData): void =>
  putChatCardWithKey(card.type, card.id || card.discussionId || '', card)

export function putChatCardWithKey(type: string, key: string, card: ChatCardData): void {
  if (!type || !key) return
  useChatCardStore.setState(({ cards }) => ({ cards: { ...cards, [chatCardStoreKey(type, key)]: card } }))
}

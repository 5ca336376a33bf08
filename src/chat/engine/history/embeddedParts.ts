import { chatCardStoreKey, useChatCardStore } from '../cards/store'
import type { ChatCardData } from '../cards/types'
import { hasChatTokens, parseChatTokenSegments } from '../messages/chatTokens'
import { useUiBlockStore } from '../messages/uiBlockStore'
import type { ChatMessage, UiBlockSpec } from '../types'

/** Cards and generated UI blocks that are shown inside replies. The text of a reply has only tokens for them. */
export interface EmbeddedParts {
  cards: Record<string, ChatCardData>
  blocks: Record<string, UiBlockSpec>
  /** The user's choices, by block id. */
  answers: Record<string, string>
}

export function collectEmbeddedParts(messages: readonly ChatMessage[]): EmbeddedParts {
  const parts: EmbeddedParts = { cards: {}, blocks: {}, answers: {} }
  const { cards } = useChatCardStore.getState()
  const { blocks, answers } = useUiBlockStore.getState()
  for (const { content } of messages)
    for (const segment of content && hasChatTokens(content) ? parseChatTokenSegments(content) : [])
      if (segment.type === 'card') {
        const key = chatCardStoreKey(segment.cardType, segment.cardKey)
        if (cards[key]) parts.cards[key] = cards[key]
      } else if (segment.type === 'ui') {
        const spec = blocks[segment.uiId]?.spec
        const answer = answers[segment.uiId]
        if (spec) parts.blocks[segment.uiId] = spec
        if (answer) parts.answers[segment.uiId] = answer
      }
  return parts
}

/**
 * Shows stored cards, UI blocks and choices again. Those that have come from the server meanwhile are newer and aren't
 * replaced.
 */
export function restoreEmbeddedParts({ cards, blocks, answers }: EmbeddedParts): void {
  useChatCardStore.setState((store) => ({ cards: { ...cards, ...store.cards } }))
  const store = useUiBlockStore.getState()
  for (const [id, spec] of Object.entries(blocks)) if (!store.blocks[id]) store.done(id, spec)
  for (const [id, answer] of Object.entries(answers)) store.answer(id, answer)
}

import { messagesOf } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** What became of a card's record stands in the chat too, when it is opened again. */
export function changeKeptCards(world: World, userId: string, cardId: string, changes: Fields) {
  const messages = messagesOf(world)
  for (const message of messages.all(userId)) {
    const card = message.card as Fields | undefined
    if (card?.id === cardId) messages.update(message, { card: { ...card, ...changes } })
    // Those that stand within a text.
    const cards = message.cards as Fields[] | undefined
    if (cards?.some(({ id }) => id === cardId))
      messages.update(message, { cards: cards.map((each) => (each.id === cardId ? { ...each, ...changes } : each)) })
  }
}

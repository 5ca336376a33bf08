import { messagesOf, type Message } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** The id of a card's record. Cards of a discussion among a goal's experts have it in `discussionId`. */
const idOf = (card?: Fields) => card?.id ?? card?.discussionId

/** The cards of a message: the one that it consists of, or those within its text. */
export const cardsOf = ({ card, cards }: Message): Fields[] =>
  [card, cards].flat().filter((each): each is Fields => !!each)

/**
 * Changes the copies of a card that are saved in the chat, so that they show the present state of its record when the
 * chat is opened again.
 */
export function updateSavedCards(world: World, userId: string, cardId: string, changes: Fields) {
  const messages = messagesOf(world)
  for (const message of messages.all(userId)) {
    const card = message.card as Fields | undefined
    if (card && idOf(card) === cardId) messages.update(message, { card: { ...card, ...changes } })
    // Cards within the text of the message.
    const cards = message.cards as Fields[] | undefined
    if (cards?.some((each) => idOf(each) === cardId))
      messages.update(message, {
        cards: cards.map((each) => (idOf(each) === cardId ? { ...each, ...changes } : each)),
      })
  }
}

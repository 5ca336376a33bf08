import { messagesOf, type Message } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** The card of a talk among a goal's experts has it in a field of its own. */
const idOf = (card?: Fields) => card?.id ?? card?.discussionId

/** Alone, or within a text. */
export const cardsOf = ({ card, cards }: Message): Fields[] =>
  [card, cards].flat().filter((each): each is Fields => !!each)

/** What became of a card's record stands in the chat too, when it is opened again. */
export function changeKeptCards(world: World, userId: string, cardId: string, changes: Fields) {
  const messages = messagesOf(world)
  for (const message of messages.all(userId)) {
    const card = message.card as Fields | undefined
    if (card && idOf(card) === cardId) messages.update(message, { card: { ...card, ...changes } })
    // Those that stand within a text.
    const cards = message.cards as Fields[] | undefined
    if (cards?.some((each) => idOf(each) === cardId))
      messages.update(message, {
        cards: cards.map((each) => (idOf(each) === cardId ? { ...each, ...changes } : each)),
      })
  }
}

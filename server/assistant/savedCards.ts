import { messagesOf, quotedIn, shownIdsOf, type Message } from '../messages.ts'
import { isNotDeleted, type Deletable } from '../resources/trash.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** The id of a card's record. Cards of a discussion among a goal's experts have it in `discussionId`. */
const idOf = (card: Fields) => (card.id ?? card.discussionId) as string | undefined

/** The cards of a message: the one that it consists of, or those within its text. */
export const cardsOf = ({ card, cards }: Message): Fields[] =>
  [card, cards].flat().filter((each): each is Fields => !!each)

/**
 * Returns what the cards of a record show, or undefined if they must not show the record, for example because it is in
 * the private space. `record` has the type `never`, so that each function can declare the type of its own record.
 */
export type DescribeForCard = (world: World, record: never) => Fields | undefined

/**
 * The message of a card contains a copy of what the card shows, so that it also works offline. When records of the
 * table are changed or deleted, the copies are updated. Messages that contain, mention or quote a changed file, web page
 * or folder are marked as changed, too. Open chats then load all these messages again.
 */
export function keepCardsUpToDate(world: World, tableName: string, describe: DescribeForCard): void {
  const table = world.records.table<Deletable>(tableName)
  const messages = messagesOf(world)
  world.records.watch(tableName, (ids, userIds) => {
    const isAffected = (card?: Fields) => !!card && ids.has(idOf(card) ?? '')
    const showsAny = (message?: Message) => !!message && shownIdsOf(message).some((id) => ids.has(id))
    for (const userId of userIds) {
      const refresh = (card: Fields): Fields => {
        if (!isAffected(card)) return card
        const record = table.find(userId, idOf(card)!)
        const shown = record && isNotDeleted(record) ? describe(world, record as never) : undefined
        return { ...card, ...shown, deleted: !shown }
      }
      for (const message of messages.all(userId)) {
        const { card, cards } = message as { card?: Fields; cards?: Fields[] }
        if (isAffected(card)) messages.update(message, { card: refresh(card!) })
        if (cards?.some(isAffected)) messages.update(message, { cards: cards.map(refresh) })
        if (showsAny(message) || showsAny(quotedIn(world, message))) messages.update(message, {})
      }
    }
  })
}

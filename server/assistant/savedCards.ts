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

/** What a message repeats of records: its cards, and the timed task or the goals that a notice is about. */
interface Copies {
  card?: Fields
  cards?: Fields[]
  noticeTask?: Fields
  noticeGoals?: Fields[]
}

/** The tables whose cards also show the title of the record's goal. */
const WITH_GOAL = ['todos', 'goalProposals', 'teamDiscussions']

/**
 * The message of a card contains a copy of what the card shows, so that it also works offline. When records of the
 * table are changed or deleted, the copies are updated. Messages that contain, mention or quote a changed file, web page
 * or folder are marked as changed, too. Open chats then load all these messages again.
 */
export function keepCardsUpToDate(world: World, tableName: string, describe: DescribeForCard): void {
  const table = world.records.table<Deletable & { goalId?: string }>(tableName)
  const messages = messagesOf(world)

  const refreshCopies = (userId: string, isAffected: (copy: Fields) => boolean) => {
    const refresh = (copy: Fields): Fields => {
      if (!isAffected(copy)) return copy
      const record = table.find(userId, idOf(copy)!)
      const shown = record && isNotDeleted(record) ? describe(world, record as never) : undefined
      return { ...copy, ...shown, deleted: !shown }
    }
    // Notices only contain an id and a few texts. They don't get the other fields, because otherwise each change of a
    // goal would change years of reminders.
    const refreshNotice = (copy: Fields): Fields => {
      const now = refresh(copy)
      return {
        ...Object.fromEntries(Object.keys(copy).map((name) => [name, now[name]])),
        deleted: now.deleted || undefined,
      }
    }
    for (const message of messages.all(userId)) {
      const { card, cards, noticeTask, noticeGoals } = message as Copies
      const copies = [card, cards, noticeTask, noticeGoals].flat()
      if (!copies.some((copy) => copy && isAffected(copy))) continue
      const before = { card, cards, noticeTask, noticeGoals }
      const now = {
        card: card && refresh(card),
        cards: cards?.map(refresh),
        noticeTask: noticeTask && refreshNotice(noticeTask),
        noticeGoals: noticeGoals?.map(refreshNotice),
      }
      if (JSON.stringify(now) !== JSON.stringify(before)) messages.update(message, now)
    }
  }

  world.records.watch(tableName, (ids, userIds) => {
    const showsAny = (message?: Message) => !!message && shownIdsOf(message).some((id) => ids.has(id))
    for (const userId of userIds) {
      refreshCopies(userId, (copy) => ids.has(idOf(copy) ?? ''))
      for (const message of messages.all(userId))
        if (showsAny(message) || showsAny(quotedIn(world, message))) messages.update(message, {})
    }
  })
  if (WITH_GOAL.includes(tableName))
    world.records.watch('goals', (ids, userIds) => {
      for (const userId of userIds)
        refreshCopies(userId, (copy) => ids.has(table.find(userId, idOf(copy) ?? '')?.goalId ?? ''))
    })
}

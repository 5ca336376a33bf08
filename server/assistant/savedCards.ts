import { messagesOf, shownIdsOf, type Message } from '../messages.ts'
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

/**
 * The message of a card contains a copy of what the card shows, so that it also works offline. When a record or its goal
 * is changed or deleted, the copies are updated. Messages that contain or mention a changed file, web page or folder are
 * marked as changed, too. Open chats then load all these messages again.
 *
 * Each key of `describers` is the name of a table.
 */
export function keepCardsUpToDate(world: World, describers: Readonly<Record<string, DescribeForCard>>): void {
  const tables = Object.entries(describers).map(([name, describe]) => {
    return { describe, records: world.records.table<Deletable & { goalId?: string | null }>(name) }
  })

  const refreshMessages = (userId: string, ids: ReadonlySet<string>) => {
    /** What cards show of a record now. Undefined if neither the record nor its goal has changed. */
    const describeChanged = (id: string): Fields | undefined => {
      const table = tables.find(({ records }) => records.find(userId, id))
      const record = table?.records.find(userId, id)
      if (!ids.has(id) && !ids.has(record?.goalId ?? '')) return undefined
      const shown = record && isNotDeleted(record) ? table!.describe(world, record as never) : undefined
      return { ...shown, deleted: !shown }
    }
    // Years of reminders may be about the same goal.
    const described = new Map<string, Fields | undefined>()
    const changesOf = (copy: Fields): Fields | undefined => {
      const id = idOf(copy) ?? ''
      if (!described.has(id)) described.set(id, describeChanged(id))
      return described.get(id)
    }
    const isAffected = (copies?: Fields | Fields[]) => !!copies && [copies].flat().some(changesOf)
    const refresh = (copy: Fields): Fields => ({ ...copy, ...changesOf(copy) })
    // Notices only contain an id and a few texts. They don't get the other fields, because otherwise each change of a
    // goal would change years of reminders.
    const refreshNotice = (copy: Fields): Fields => {
      const { deleted, ...now } = refresh(copy)
      return {
        ...Object.fromEntries(Object.keys(copy).map((name) => [name, now[name]])),
        deleted: deleted || undefined,
      }
    }
    // A mention of a file or web page also shows its last name after the file was deleted for good.
    const refreshName = (reference: Fields): Fields => {
      const { filename, title } = changesOf({ id: reference.fileId }) ?? {}
      return { ...reference, filename: filename ?? title ?? reference.filename }
    }

    const changed = new Map<string, Partial<Message>>()
    for (const message of messagesOf(world).all(userId)) {
      const { card, cards, noticeTask, noticeGoals } = message as Copies
      const before = { card, cards, noticeTask, noticeGoals }
      if (Object.values(before).some(isAffected)) {
        const now = {
          card: card && refresh(card),
          cards: cards?.map(refresh),
          noticeTask: noticeTask && refreshNotice(noticeTask),
          noticeGoals: noticeGoals?.map(refreshNotice),
        }
        if (JSON.stringify(now) !== JSON.stringify(before)) changed.set(message.id, now)
      }
      if (shownIdsOf(message).some((id) => ids.has(id))) {
        const references = message.references?.map(refreshName)
        changed.set(message.id, { ...changed.get(message.id), references })
      }
    }
    messagesOf(world).updateMany(userId, changed)
  }

  for (const name of Object.keys(describers))
    world.records.watch(name, (ids, userIds) => userIds.forEach((userId) => refreshMessages(userId, ids)))
}

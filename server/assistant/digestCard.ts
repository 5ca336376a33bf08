import type { MessageFields } from '../messages.ts'
import type { ReadyDigest } from '../resources/dailyDigest.ts'

const TYPE = 'daily_digest'

/** What the page of that day shows, and nothing of its own. */
export const digestCard = ({ id, date, status, intro, book, articles }: ReadyDigest) => ({
  type: TYPE,
  id,
  date,
  status,
  intro,
  book,
  articles,
})

/**
 * The message that brings a pick. The app keeps its card only when notice and card are of one type, and the drawer leads
 * to the message whose record is the pick.
 */
export const digestNotice = (digest: ReadyDigest): Partial<MessageFields> => ({
  type: 'card',
  noticeType: TYPE,
  content: digest.pushContent,
  card: digestCard(digest),
  cardType: TYPE,
  cardEntityId: digest.id,
})

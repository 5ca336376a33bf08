import type { MessageFields } from '../messages.ts'
import type { ReadyDigest } from '../resources/dailyDigest.ts'

const TYPE = 'daily_digest'

/** The card of a daily digest, with the same content as its page. */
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
 * The message that announces a daily digest. The app shows its card only if `noticeType` and the type of the card are
 * the same, and the app's sidebar finds the message by `cardEntityId`.
 */
export const digestNotice = (digest: ReadyDigest): Partial<MessageFields> => ({
  type: 'card',
  noticeType: TYPE,
  content: digest.pushContent,
  card: digestCard(digest),
  cardType: TYPE,
  cardEntityId: digest.id,
})

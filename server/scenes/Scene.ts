import type { Card, ReplyWriter } from '../assistant/ReplyWriter.ts'

/** What the assistant does when the user types a scene word, such as `#error`. */
export interface Scene {
  /** The description in "#help". */
  about: string
  /** `rest` is the text after the word. */
  play: (writer: ReplyWriter, rest: string) => Promise<void>
  /** The reply fails before the server has stored the user's message. */
  isEarly?: true
  /** The stream ends without a "done" event. */
  endsOpen?: true
}

/**
 * Makes the card for "#card". A card without an `event` isn't sent in the reply: the app finds it in the chat history.
 */
export type CardMaker = (writer: ReplyWriter) => Pick<Card, 'card'> & Partial<Card>

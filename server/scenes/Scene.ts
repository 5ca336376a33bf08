import type { Card, Stage } from '../assistant/Stage.ts'

/** What the assistant does when the user types a test word, such as "#error". */
export interface Scene {
  /** The description in "#help". */
  about: string
  /** `rest` is the text after the word. */
  play: (stage: Stage, rest: string) => Promise<void>
  /** Runs before the user's message is stored, as if it had never arrived. */
  isEarly?: true
  /** The stream ends without a "done" event. */
  endsOpen?: true
}

/** Makes the card for "#card". Some have no event, and the app finds them in the chat history. */
export type CardMaker = (stage: Stage) => Pick<Card, 'card'> & Partial<Card>

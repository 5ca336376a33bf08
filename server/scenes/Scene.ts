import type { Card, Stage } from '../assistant/Stage.ts'

/** What a word leads the assistant through. */
export interface Scene {
  /** For "#help". */
  about: string
  /** `rest` is what stands behind the word. */
  play: (stage: Stage, rest: string) => Promise<void>
  /** Before the user's words are kept: the turn never arrived. */
  isEarly?: true
  /** The stream just ends, without "done". */
  endsOpen?: true
}

/** Makes the card that "#card" shows. The app has no event for some: it finds them in the history. */
export type CardMaker = (stage: Stage) => Pick<Card, 'card'> & Partial<Card>

import type { Stage } from './Stage.ts'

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

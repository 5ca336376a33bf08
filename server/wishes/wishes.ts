/** How words lead to what 小汐 does. */
import { todoWishes } from './todoWishes.ts'
import type { Hearing, Reply, Wish } from './Wish.ts'

/** The first row that fits leads. */
const WISHES: readonly Wish[] = [...todoWishes]

/** The story of a day holds many words that would be a wish elsewhere. */
const MOST_LETTERS = 500

export function hear(hearing: Hearing): Reply | undefined {
  const { text, question } = hearing
  if (!text || text.length > MOST_LETTERS) return undefined
  for (const { heard, lead } of WISHES) {
    const found = heard?.exec(text)
    const reply = found && lead(hearing, found)
    if (reply) return reply
  }
  return WISHES.find(({ after }) => after && after === question)?.lead(hearing, [text])
}

/** How words lead to what 小汐 does. */
import { diaryWishes } from './diaryWishes.ts'
import { goalWishes } from './goalWishes.ts'
import { habitWishes } from './habitWishes.ts'
import { memoryWishes } from './memoryWishes.ts'
import { moneyWishes } from './moneyWishes.ts'
import { scheduleWishes } from './scheduleWishes.ts'
import { todoChangeWishes } from './todoChangeWishes.ts'
import { todoWishes } from './todoWishes.ts'
import { says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** Ends whatever 小汐 has asked. */
const neverMind: Wish = {
  heard: /^(?:算了|不用了?|不了|不要了?|先不用|没事了?|取消)(?:吧|啦|谢谢)?[，,。!！]*(?:谢谢)?$/,
  lead: () => says('好，那就先不动。'),
}

/** The first row that fits leads. */
const WISHES: readonly Wish[] = [
  neverMind,
  ...goalWishes,
  ...habitWishes,
  ...scheduleWishes,
  ...todoChangeWishes,
  ...moneyWishes,
  ...memoryWishes,
  ...diaryWishes,
  ...todoWishes,
]

/** The story of a day holds many words that would be a wish elsewhere. */
const MOST_LETTERS = 500

export function hear(hearing: Hearing): Reply | undefined {
  const { text, question } = hearing
  if (!text || text.length > MOST_LETTERS) return undefined
  const answered = WISHES.find(({ after }) => after && question.endsWith(after))
  for (const { heard, lead, isOffer } of WISHES) {
    const found = answered && isOffer ? null : heard?.exec(text)
    const reply = found && lead(hearing, found)
    if (reply) return reply
  }
  return answered?.lead(hearing, [text])
}

/** How words lead to what 小汐 does. */
import { isTalk, SHARED_GOAL } from '../assistant/answerTo.ts'
import { calmWishes } from './calmWishes.ts'
import { deviceWishes } from './deviceWishes.ts'
import { diaryWishes } from './diaryWishes.ts'
import { goalWishes } from './goalWishes.ts'
import { habitWishes } from './habitWishes.ts'
import { honestIdeas, honestWishes } from './honestWishes.ts'
import { ideaWishes } from './ideaWishes.ts'
import { lookWishes } from './lookWishes.ts'
import { memoryWishes } from './memoryWishes.ts'
import { moneyWishes } from './moneyWishes.ts'
import { scheduleWishes } from './scheduleWishes.ts'
import { searchWishes } from './searchWishes.ts'
import { skillWishes } from './skillWishes.ts'
import { todoChangeWishes } from './todoChangeWishes.ts'
import { todoWishes } from './todoWishes.ts'
import { says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** Ends whatever 小汐 has asked. */
const neverMind: Wish = {
  heard: /^(?:算了|不用了?|不了|不要了?|先不用|没事了?|取消)(?:吧|啦|谢谢)?[，,。!！]*(?:谢谢)?$/,
  lead: () => says('好，那就先不动。'),
}

/** The first row that fits leads: what 小汐 can't do, a search and a new todo take what the others leave. */
const WISHES: readonly Wish[] = [
  neverMind,
  ...skillWishes,
  ...ideaWishes,
  ...honestIdeas,
  ...lookWishes,
  ...deviceWishes,
  ...calmWishes,
  ...goalWishes,
  ...habitWishes,
  ...scheduleWishes,
  ...todoChangeWishes,
  ...moneyWishes,
  ...memoryWishes,
  ...diaryWishes,
  ...honestWishes,
  ...searchWishes,
  ...todoWishes,
]

/** The story of a day holds many words that would be a wish elsewhere. */
const MOST_LETTERS = 500

export function hear(hearing: Hearing): Reply | undefined {
  const { text, question } = hearing
  // A goal may be called like a bill, or like a todo.
  if (!text || SHARED_GOAL.test(text)) return undefined
  const answered = WISHES.find(({ after }) => after && question.endsWith(after))
  if (answered?.takesAll && !neverMind.heard!.test(text)) return answered.lead(hearing, [text])
  if (text.length > MOST_LETTERS) return undefined
  const wantsNoOffer = answered || isTalk(text)
  for (const { heard, lead, isOffer } of WISHES) {
    const found = wantsNoOffer && isOffer ? null : heard?.exec(text)
    const reply = found && lead({ ...hearing, isAnswer: !!answered }, found)
    if (reply) return reply
  }
  return answered?.lead(hearing, [text])
}

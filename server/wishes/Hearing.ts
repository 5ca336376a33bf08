/** What was typed, and all that tells how it was meant. */
import type { Block } from '../assistant/blocks.ts'
import { isPrivate, type Said } from '../messages.ts'
import type { Todo } from '../resources/todos.ts'
import { openTodos } from '../todos/openTodos.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'

export interface Hearing {
  world: World
  userId: string
  text: string
  clock: UserClock
  /** YYYY-MM-DD */
  today: string
  /** Those that are open; looked through several times for one sentence. */
  todos: () => Todo[]
  /** All that 小汐 has said in this chat, the latest first. */
  told: readonly string[]
  /** The same without what came by the clock: that stands between no question and its answer. */
  answers: readonly string[]
  /** The first choice that the latest of them offers. */
  offered?: string
  /** What the user has typed before in this chat, the latest first. */
  earlier: readonly string[]
}

/** A card that is quoted stands before the words. */
const QUOTED_CARD = /^\[(.{1,10}卡片)\][^]*\[\/\1\]\s*/
export const withoutCard = (said: string): string => said.replace(QUOTED_CARD, '')

type Asked = Said & { uiSpec?: { id: string; spec: Block }[] }
const choiceIn = ({ root, elements }: Block) =>
  (elements[root]?.props ?? {}) as { question?: string; options?: string[] }

/** A question with choices stands in the text as the token of its block. */
const withQuestions = ({ content, uiSpec = [] }: Asked): string =>
  uiSpec.reduce((text, { id, spec }) => text.replace(`[[ui:${id}]]`, choiceIn(spec).question ?? ''), content).trim()

/** Of a question whose first choice does what was understood. */
function offeredBy(answer: Asked | undefined): string | undefined {
  const block = answer?.uiSpec?.at(-1)
  const { question, options } = block ? choiceIn(block.spec) : {}
  return question?.endsWith('吗？') ? options?.[0] : undefined
}

/**
 * A choice that is pressed below an older question is heard as if nothing had been said since; on another day 明天 would
 * be another one. 对 is said of much.
 */
function untilAsked(before: readonly Said[], said: string, clock: UserClock): readonly Said[] {
  const isOffer = (each: Said) => offeredBy(each) === said && clock.day(each.timestamp) === clock.day()
  const asked = said === '对' ? -1 : before.map(isOffer).lastIndexOf(true)
  const since = before.slice(asked + 1)
  const isAnswered = since.some(({ role, content }) => role === 'user' && content === said)
  return asked < 0 || isAnswered ? before : before.slice(0, asked + 1)
}

/** Messages that a turn may still refer to. */
const MOST_BEFORE = 40

/** `before` is what was said in this chat until then. */
export function hearingOf(world: World, userId: string, said: string, before: readonly Said[]): Hearing {
  const clock = userClock(world, userId)
  // What lies in the private space by now is told on to none.
  const latest = untilAsked(before.slice(-MOST_BEFORE), said, clock)
    .filter((message) => !isPrivate(world, message))
    .reverse()
  const answers = latest.filter(({ role, type, noticeType }) => role === 'assistant' && type !== 'card' && !noticeType)
  const wordsOf = (role: string, among = latest) =>
    among.flatMap((each) => (each.role === role && withQuestions(each)) || [])
  let open: Todo[] | undefined
  return {
    world,
    userId,
    text: withoutCard(said).trim(),
    clock,
    today: clock.day(),
    todos: () => (open ??= openTodos(world, userId)),
    told: wordsOf('assistant'),
    answers: wordsOf('assistant', answers),
    offered: offeredBy(answers[0]),
    earlier: wordsOf('user'),
  }
}

/** A message of the user, with the context that is needed to understand it. */
import type { Block } from '../assistant/blocks.ts'
import { isPrivate, type ChatMessage } from '../messages.ts'
import type { Todo } from '../resources/todos.ts'
import { openTodos } from '../todos/openTodos.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'

export interface MessageContext {
  world: World
  userId: string
  text: string
  /**
   * If `text` combines a request such as 写日记 with the diary text that the user has sent later, this is the request
   * alone.
   */
  requestWithoutText?: string
  /** Whether the message was sent together with photos, videos or documents. */
  hasFiles?: boolean
  clock: UserClock
  /** YYYY-MM-DD */
  today: string
  /** The user's open todos. They are loaded only once, because one message may need them several times. */
  todos: () => Todo[]
  /** What 小汐 has said lately in this chat, latest first. */
  assistantMessages: readonly string[]
  /**
   * `assistantMessages` without the messages that 小汐 has sent by itself, such as reminders: these may come between its
   * question and the user's answer.
   */
  answers: readonly string[]
  /** If the latest answer asks whether to do something, the choice that means yes. */
  offeredChoice?: string
  /** The user's last messages in this chat, latest first. */
  userMessages: readonly string[]
}

/** Matches a card that the user quotes. The app puts it before the text that the user has typed. */
const QUOTED_CARD = /^\[(.{1,10}卡片)\][^]*\[\/\1\]\s*/
export const withoutQuotedCard = (said: string): string => said.replace(QUOTED_CARD, '')

type Asked = ChatMessage & { uiSpec?: { id: string; spec: Block }[] }
const choiceIn = ({ root, elements }: Block) =>
  (elements[root]?.props ?? {}) as { question?: string; options?: string[] }

/**
 * The text of a message. Where the app shows choices, the text has a placeholder, which is replaced by their question.
 */
const withQuestions = ({ content, uiSpec = [] }: Asked): string =>
  uiSpec.reduce((text, { id, spec }) => text.replace(`[[ui:${id}]]`, choiceIn(spec).question ?? ''), content).trim()

/** The first choice of an answer, if its question ends with 吗？. This choice then means yes. */
function offeredBy(answer: Asked | undefined): string | undefined {
  const block = answer?.uiSpec?.at(-1)
  const { question, options } = block ? choiceIn(block.spec) : {}
  return question?.endsWith('吗？') ? options?.[0] : undefined
}

/**
 * If the user presses a choice below an older question, the messages after that question are ignored. The question must
 * be of the same day, because 明天 would mean another day otherwise. 对 is excluded, because it may answer any
 * question.
 */
function untilAsked(before: readonly ChatMessage[], said: string, clock: UserClock): readonly ChatMessage[] {
  const isOffer = (each: ChatMessage) => offeredBy(each) === said && clock.day(each.timestamp) === clock.day()
  const asked = said === '对' ? -1 : before.map(isOffer).lastIndexOf(true)
  const since = before.slice(asked + 1)
  const isAnswered = since.some(({ role, content }) => role === 'user' && content === said)
  return asked < 0 || isAnswered ? before : before.slice(0, asked + 1)
}

/** How many earlier messages a new one can refer to. */
const MAX_EARLIER_MESSAGES = 40

/** `before` has the earlier messages of the chat. */
export function createContext(
  world: World,
  userId: string,
  said: string,
  before: readonly ChatMessage[],
): MessageContext {
  const clock = userClock(world, userId)
  // Messages whose files are all in the private space aren't used.
  const latest = untilAsked(before.slice(-MAX_EARLIER_MESSAGES), said, clock)
    .filter((message) => !isPrivate(world, message))
    .reverse()
  const answers = latest.filter(({ role, type, noticeType }) => role === 'assistant' && type !== 'card' && !noticeType)
  const wordsOf = (role: string, among = latest) =>
    among.flatMap((each) => (each.role === role && withQuestions(each)) || [])
  let open: Todo[] | undefined
  return {
    world,
    userId,
    text: withoutQuotedCard(said).trim(),
    clock,
    today: clock.day(),
    todos: () => (open ??= openTodos(world, userId)),
    assistantMessages: wordsOf('assistant'),
    answers: wordsOf('assistant', answers),
    offeredChoice: offeredBy(answers[0]),
    userMessages: wordsOf('user'),
  }
}

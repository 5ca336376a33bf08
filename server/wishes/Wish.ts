import type { z } from 'zod'
import type { Todo } from '../resources/todos.ts'
import type { Tool } from '../tools/Tool.ts'
import type { UserClock } from '../userClock.ts'
import type { World } from '../World.ts'

/** What was typed, and all that tells how it was meant. */
export interface Hearing {
  world: World
  userId: string
  /** Without greetings and manners, and with marks between the clauses. */
  text: string
  /** As they were typed: what is kept of them stays word for word. */
  words: string
  clock: UserClock
  /** Those that are open and can be meant by a name. They are looked through many times for one sentence. */
  todos: () => Todo[]
  /** YYYY-MM-DD */
  today: string
  /** The latest words of 小汐, which these may answer. */
  question: string
  /** The first answer that it has offered there. */
  offered?: string
  /** All that it has said in this chat, the latest first. */
  answers: readonly string[]
  /** Something was asked for, which a bare word names. */
  isAnswer?: boolean
  /** What the user has typed before in this chat, the latest first. */
  earlier: readonly string[]
}

export interface Deed {
  tool: Tool
  input: unknown
}

/** What is done, or else only said. */
export interface Reply {
  deeds?: readonly Deed[]
  said?: string
  /** Sentences that would work, to be sent with a tap. */
  choices?: readonly string[]
  /** Stands above those. */
  question?: string
  /** What the first of them leads to: done at once where it is plain that it is wanted. */
  wanted?: Reply
}

/** A way in which people ask for something. */
export interface Wish {
  heard?: RegExp
  /** A question of 小汐's: what follows it leads here, unless it is a wish of its own. */
  after?: string
  /** The answer comes before all wishes: a description may hold the words of many. */
  takesAll?: true
  /** The app itself offers this sentence: it leads here, whatever else it sounds like. */
  isSet?: true
  /** Leads to no more than an offer, for which whoever answers a question has not asked. */
  isOffer?: true
  /** Nothing where it was meant otherwise: the next row may fit. */
  lead: (hearing: Hearing, found: readonly string[]) => Reply | undefined
}

export const does = <Input extends z.ZodObject>(tool: Tool<Input>, input: z.input<Input>): Reply => ({
  deeds: [{ tool, input }],
})
export const says = (said: string, choices?: readonly string[]): Reply => ({ said, choices })
export const asks = (question: string, choices: readonly string[]): Reply => ({ question, choices })

import type { z } from 'zod'
import type { Tool } from '../tools/Tool.ts'
import type { MessageContext } from './MessageContext.ts'

export interface ToolCall {
  tool: Tool
  input: unknown
}

/** What 小汐 does or says in reply to a message. */
export interface Reply {
  toolCalls?: readonly ToolCall[]
  said?: string
  /** Sentences that the user can send with a tap. */
  choices?: readonly string[]
  /** The question above the choices. */
  question?: string
  /** The reply that follows if the user presses the first choice. */
  ifConfirmed?: Reply
}

/** Finds the reply to one kind of message. Returns undefined if it doesn't understand the message. */
export type Handler = (context: MessageContext) => Reply | undefined

export const toolReply = <Input extends z.ZodObject>(tool: Tool<Input>, input: z.input<Input>): Reply => ({
  toolCalls: [{ tool, input }],
})
export const textReply = (said: string, choices?: readonly string[]): Reply => ({ said, choices })

/**
 * Questions about a missing detail. Users answer with that detail only, so their answer is read together with the
 * original request.
 */
const DETAIL_QUESTIONS = [
  '每次几点？',
  '每周星期几、几点？',
  '提醒你什么？',
  '想养成什么习惯？',
  '想做到什么，希望多久做到？',
  '花了多少？',
  '要改成什么？',
  '要我记住什么？',
  '想让我怎么叫你？',
  '今天最想记住的是哪一幕？',
  '找哪一份？文件名，或者里面的一个词就行。',
  '想回看哪件事？',
  '好，我们一起整理。这个流程是做什么的？按顺序说说你平时怎么做。',
  '明白了。什么时候该用它？说一两个场景或关键词就行。',
] as const
export type DetailQuestion = (typeof DETAIL_QUESTIONS)[number]

/** `about` is the name of the record that the question is about. It is put before the question. */
export const questionReply = (missing: DetailQuestion, about = ''): Reply => textReply(about + missing)
export const isDetailQuestion = (answer = ''): boolean => DETAIL_QUESTIONS.some((missing) => answer.endsWith(missing))
const VALUE_QUESTIONS: readonly DetailQuestion[] = [
  '每次几点？',
  '每周星期几、几点？',
  '要改成什么？',
  '想让我怎么叫你？',
]
/**
 * Whether an answer of 小汐 asks for a single value, such as a time. If the user then writes more than a few words, the
 * message is about something else.
 */
export const isValueQuestion = (answer = ''): boolean => VALUE_QUESTIONS.some((missing) => answer.endsWith(missing))
/**
 * Separates a request from the details that the user has added later. It has a character that nobody types, because the
 * user's own text may have empty lines.
 */
export const DETAILS_SEPARATOR = '\n\u2029\n'

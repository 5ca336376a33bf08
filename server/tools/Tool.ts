import type { z } from 'zod'
import type { Block } from '../assistant/blocks.ts'
import type { Card } from '../assistant/Stage.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** For whom something is done, and where it was asked for. */
export interface Asked {
  world: World
  userId: string
  sessionId: string | null
  /** Address of the server as the app reaches it. */
  origin: string
  /** Of the wish: one that is asked again, or put right, changes what it has made (`keepOnce`). */
  clientId?: string
  /** No sound plays beside a call. */
  isCall?: boolean
  /** What is found leaves this server, so words of other people stay out of it. */
  isToldOn?: true
}

export interface Outcome {
  /** What 小汐 says of it, in markdown. */
  said: string
  /** What another program gets to see. */
  data?: unknown
  card?: Partial<Card> & Pick<Card, 'card'>
  /** One within the words, where its mark stands. */
  cardInText?: Fields
  /** Work that goes on after the reply; its card comes when it is done. */
  task?: { taskId: string; toolName: string }
  /** Shown below the words. */
  block?: Block
  /** What the app's tool of the same name does on the device. */
  device?: Fields
  /** An operation that waits for consent. */
  proposalId?: string
  /** What else the app is told of the result. */
  result?: Fields
  /** The app puts these words in the reply's place by itself. */
  isSaidByApp?: true
}

/** One thing that 小汐 can do. Whoever asks for it, typed, in a call or from another program, gets the same. */
export interface Tool<Input extends z.ZodObject = z.ZodObject> {
  /** Its first word tells whether the tool `onlyLooks`. */
  name: string
  /** In Chinese, for people and for other programs. */
  about: string
  input: Input
  run(asked: Asked, input: z.output<Input>): Outcome | Promise<Outcome>
}

/** By its name: whether a tool changes nothing. */
export const onlyLooks = (name: string): boolean => /^(?:list|search|tell|review|recall)/.test(name)

/** Keeps the type of its input. */
export const tool = <Input extends z.ZodObject>(described: Tool<Input>): Tool<Input> => described

/** Never done on words that don't fit. */
export const perform = async (used: Tool, asked: Asked, input: unknown): Promise<Outcome> =>
  used.run(asked, used.input.parse(input))

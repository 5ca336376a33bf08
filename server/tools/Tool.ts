import type { z } from 'zod'
import type { Block } from '../assistant/blocks.ts'
import type { Card } from '../assistant/ReplyWriter.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** The user for whom a tool is used, and where the request came from. */
export interface ToolContext {
  world: World
  userId: string
  sessionId: string | null
  /** The address at which the app reaches the server. */
  origin: string
  /**
   * The id of the request. It stays the same if the user repeats or edits the request. `saveOnce` then changes the
   * record that the request has created before, instead of creating a second one.
   */
  clientId?: string
  /** The request comes from a call, during which no other sound can be played. */
  isCall?: boolean
  /**
   * The result is sent to a language model, which may run at another company. So it must not contain what other people
   * have written.
   */
  isForModel?: true
}

export interface ToolResult {
  /** What 小汐 says about the result, in markdown. */
  said: string
  /** The result as data, for a model or another program. */
  data?: unknown
  card?: Partial<Card> & Pick<Card, 'card'>
  /** A card that is shown within the text, at the place where `said` contains its token (`[[card:…]]`). */
  cardInText?: Fields
  /** Work that continues after the reply. Its card is added when it is done. */
  task?: { taskId: string; toolName: string }
  /** A piece of user interface that is shown below the text, such as the preview of a theme. */
  block?: Block
  /** Sentences that the user can send with a tap. They are shown at the end of a model's answer. */
  choices?: { question: string; options: readonly string[] }
  /** The input for the app's tool of the same name, which does the work on the device. */
  device?: Fields
  /** The id of an operation that waits for the user's consent. */
  proposalId?: string
  /** Further fields of the result for the app. */
  result?: Fields
  /** When the app gets this `result`, it shows its own copy of the text in `said`. */
  isSaidByApp?: true
}

/** One thing that 小汐 can do. It does the same for a typed message, in a call, and for another program. */
export interface Tool<Input extends z.ZodObject = z.ZodObject> {
  /** The first word of the name decides whether the tool only reads (`isReadOnly`). */
  name: string
  /** What the tool does, in Chinese. Models and other programs choose a tool by this text. */
  description: string
  input: Input
  /** What the chat shows while the tool runs. Only for tools that may take long. */
  progress?(input: z.output<Input>): string
  run(context: ToolContext, input: z.output<Input>): ToolResult | Promise<ToolResult>
}

/** Whether a tool only reads or shows data, as the first word of its name says. */
export const isReadOnly = (name: string): boolean => /^(?:list|search|tell|review|recall|show)/.test(name)

/** Returns the tool unchanged, but TypeScript infers the type of its input. */
export const tool = <Input extends z.ZodObject>(described: Tool<Input>): Tool<Input> => described

/** Uses a tool. Throws an error if the input doesn't match its schema. */
export const executeTool = async (used: Tool, context: ToolContext, input: unknown): Promise<ToolResult> =>
  used.run(context, used.input.parse(input))

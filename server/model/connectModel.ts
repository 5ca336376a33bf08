/** A model behind 小汐, of any service that speaks the usual protocol of chat completions. */
import { createOpenAICompatible } from '@ai-sdk/openai-compatible'
import {
  extractReasoningMiddleware,
  NoOutputGeneratedError,
  stepCountIs,
  streamText,
  wrapLanguageModel,
  type ModelMessage,
  type TextStreamPart,
  type ToolSet,
} from 'ai'
import { Refusal } from '../answers.ts'
import type { Stage } from '../assistant/Stage.ts'
import { messagesOf, type Said } from '../messages.ts'
import type { Service } from '../services/Service.ts'
import { enclosuresOf } from './enclosures.ts'
import { ModelReply } from './ModelReply.ts'
import { ModelText } from './ModelText.ts'
import { toolsFor } from './modelTools.ts'
import { promptFor, type Order } from './order.ts'
import { conversationOf, instructionsFor } from './prompt.ts'
import { CUT_OFF, readFailure } from './readFailure.ts'

export interface Model {
  /** Answers in the chat. `before` is what was said there until then, `wishId` the message that is answered. */
  answer: (stage: Stage, before: readonly Said[], wishId: string) => Promise<void>
  /** Writes a text, which `onPiece` hears while it grows. Where none comes, a `Refusal` says why. */
  write: (order: Order, stopped?: AbortSignal, onPiece?: (piece: string) => void) => Promise<string>
}

interface Prompt {
  system: string
  messages: ModelMessage[]
  tools?: ToolSet
}

/** What becomes of all that a model sends. */
interface Taker {
  take: (part: TextStreamPart<ToolSet>) => Promise<void> | void
  /** Gives back whether anything was said. */
  end: () => Promise<boolean> | boolean
}

/** Small models use one tool a step, and nine expenses may stand in one message. */
const MOST_STEPS = 30
/** One that only ever looks things up would end without a word: the last step has no tools. */
const prepareStep = ({ stepNumber }: { stepNumber: number }) =>
  stepNumber === MOST_STEPS - 1 ? { activeTools: [] } : {}
/** Small models may repeat themselves without end, also in what they think. A part has a word or two. */
const MOST_PARTS = 50_000
/** On a slow machine a model reads for minutes before its first word. */
const LONGEST_SILENCE_MS = 3 * 60_000

interface ModelService extends Service {
  /** It takes pictures. */
  canSee?: boolean
}

export function connectModel({ url, name, key, canSee = false }: ModelService): Model {
  const service = createOpenAICompatible({ name: 'model', baseURL: url, apiKey: key })
  const model = wrapLanguageModel({
    model: service(name),
    middleware: extractReasoningMiddleware({ tagName: 'think' }),
  })

  async function ask(prompt: Prompt, stopped: AbortSignal, taker: Taker): Promise<void> {
    const silence = new AbortController()
    const abortSignal = AbortSignal.any([stopped, silence.signal])
    const timer = setTimeout(() => silence.abort(new DOMException('', 'TimeoutError')), LONGEST_SILENCE_MS)
    try {
      // Without a listener it prints the whole conversation with an error.
      const listener = { onError: () => {} }
      const steps = { stopWhen: stepCountIs(MOST_STEPS), prepareStep }
      const { fullStream } = streamText({ ...prompt, ...listener, ...steps, model, abortSignal, maxRetries: 1 })
      let parts = 0
      for await (const part of fullStream) {
        timer.refresh()
        if (part.type === 'error') throw part.error
        if (++parts > MOST_PARTS) throw CUT_OFF
        await taker.take(part)
      }
      abortSignal.throwIfAborted()
      if (!(await taker.end())) throw new NoOutputGeneratedError()
    } catch (failure) {
      stopped.throwIfAborted()
      const { said, cause } = readFailure(failure)
      console.error('模型没有答完', cause)
      throw new Refusal(502, said, 'MODEL_FAILED')
    } finally {
      clearTimeout(timer)
      // A request that nobody reads any more would go on.
      silence.abort()
    }
  }

  return {
    async answer(stage, before, wishId) {
      const { world, turn, stopped } = stage
      const { userId, text } = turn
      const asked: Said = messagesOf(world).find(userId, wishId) ?? { userId, role: 'user', content: text }
      const enclosures = await enclosuresOf(world, [...before, asked], canSee)
      const messages = conversationOf(stage, before, asked, enclosures)
      const prompt = { system: instructionsFor(world, userId), messages, tools: toolsFor(stage, wishId) }
      const reply = new ModelReply(stage)
      const stoppedId = `${wishId}:stopped`
      // Asked again: this answer comes in the place of the one that was stopped.
      for (const each of messagesOf(world).all(userId)) if (each.clientId === stoppedId) messagesOf(world).remove(each)
      try {
        await ask(prompt, stopped, reply)
      } catch (failure) {
        // What was done stands in the chat for good, as after every other wish: else the model would do it again.
        if (reply.hasDone && stopped.aborted) stage.keepStopped(['', ...reply.unsaid].join('\n\n'), stoppedId)
        if (!(reply.hasDone && failure instanceof Refusal)) throw failure
        await reply.end(`${failure.message}。`)
      }
    },
    async write(order, stopped = new AbortController().signal, onPiece) {
      const text = new ModelText(onPiece)
      await ask(promptFor(order), stopped, text)
      return text.whole.trim()
    },
  }
}

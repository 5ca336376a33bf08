/** A model behind 小汐, of any service that speaks the usual protocol of chat completions. */
import { createOpenAICompatible } from '@ai-sdk/openai-compatible'
import { extractReasoningMiddleware, NoOutputGeneratedError, stepCountIs, streamText, wrapLanguageModel } from 'ai'
import { Refusal } from '../answers.ts'
import type { Stage } from '../assistant/Stage.ts'
import { messagesOf, type Message } from '../messages.ts'
import { ModelReply } from './ModelReply.ts'
import { toolsFor } from './modelTools.ts'
import { conversationOf, instructionsFor, type Said } from './prompt.ts'
import { readFailure } from './readFailure.ts'

/** `before` is what was said in this chat until then, `wishId` the message that is answered. */
export type ModelAnswer = (stage: Stage, before: readonly Message[], wishId: string) => Promise<void>

const MOST_STEPS = 8
/** On a slow machine a model reads for minutes before its first word. */
const LONGEST_SILENCE_MS = 3 * 60_000

export function connectModel({ url, name, key }: { url: string; name: string; key?: string }): ModelAnswer {
  const service = createOpenAICompatible({ name: 'model', baseURL: url, apiKey: key })
  const model = wrapLanguageModel({
    model: service(name),
    middleware: extractReasoningMiddleware({ tagName: 'think' }),
  })

  return async (stage, before, wishId) => {
    const { world, turn, stopped } = stage
    const { userId, text } = turn
    const asked: Said = messagesOf(world).find(userId, wishId) ?? { userId, role: 'user', content: text }
    const prompt = {
      system: instructionsFor(world, userId),
      messages: conversationOf(world, before, asked),
      tools: toolsFor(stage, wishId),
    }
    const reply = new ModelReply(stage)
    const silence = new AbortController()
    const abortSignal = AbortSignal.any([stopped, silence.signal])
    const timer = setTimeout(() => silence.abort(new DOMException('', 'TimeoutError')), LONGEST_SILENCE_MS)
    try {
      // Without a listener it prints the whole conversation with an error.
      const listener = { onError: () => {} }
      const stopWhen = stepCountIs(MOST_STEPS)
      const { fullStream } = streamText({ ...prompt, ...listener, model, stopWhen, abortSignal, maxRetries: 1 })
      for await (const part of fullStream) {
        timer.refresh()
        if (part.type === 'error') throw part.error
        await reply.take(part)
      }
      abortSignal.throwIfAborted()
      if (!(await reply.end())) throw new NoOutputGeneratedError()
    } catch (failure) {
      stopped.throwIfAborted()
      const { said, cause } = readFailure(failure)
      console.error('模型没有答完', cause)
      // What was done stands in the chat for good, as after every other wish.
      if (!reply.hasDone) throw new Refusal(502, said, 'MODEL_FAILED')
      await reply.end(`${said}。`)
    } finally {
      clearTimeout(timer)
      // A request that nobody reads any more would go on.
      silence.abort()
    }
  }
}

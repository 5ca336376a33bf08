/** Connects a language model that answers as 小汐, through any service with the common chat completions API. */
import { createOpenAICompatible } from '@ai-sdk/openai-compatible'
import { extractReasoningMiddleware, stepCountIs, streamText, wrapLanguageModel, type ToolSet } from 'ai'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { ApiError } from '../http/errors.ts'
import { messagesOf, type ChatMessage } from '../messages.ts'
import type { Service } from '../services/Service.ts'
import { attachmentsOf } from './attachments.ts'
import { CUT_OFF, explainModelError, INCOMPLETE, NO_TEXT } from './explainModelError.ts'
import { ModelReply, type Part } from './ModelReply.ts'
import { toolsFor } from './modelTools.ts'
import { placeholderFilter } from './placeholders.ts'
import { conversationOf, systemPrompt } from './prompt.ts'
import { writingPrompt, type WritingTask } from './writingTask.ts'

export interface Model {
  /** Answers in the chat. `before` has the earlier messages, `messageId` is the id of the message that is answered. */
  answer: (writer: ReplyWriter, before: readonly ChatMessage[], messageId: string) => Promise<void>
  /** Writes a text. `onPiece` gets each piece as it arrives. Throws an `ApiError` with the reason if it fails. */
  write: (task: WritingTask, stopped?: AbortSignal, onPiece?: (piece: string) => void) => Promise<string>
}

type Prompt = ReturnType<typeof writingPrompt> & { tools?: ToolSet }

/** Small models call only one tool per step, and a single message may contain nine expenses. */
const MAX_STEPS = 30
/** The last step has no tools, so that a model which only ever looks things up has to write an answer. */
const prepareStep = ({ stepNumber }: { stepNumber: number }) =>
  stepNumber === MAX_STEPS - 1 ? { activeTools: [] } : {}
/** Stops small models that repeat themselves endlessly, also in their reasoning. Each part is only a word or two. */
const MAX_PARTS = 50_000
/** On a slow machine, a model needs minutes to read the prompt before it sends its first word. */
const SILENCE_TIMEOUT_MS = 3 * 60_000

export function connectModel({ url, model: name, key, canSee = false }: Service & { canSee?: boolean }): Model {
  const service = createOpenAICompatible({ name: 'model', baseURL: url, apiKey: key })
  /**
   * Many models begin with their reasoning, but send only the tag `</think>` at its end, not the one at its beginning.
   * The server notices this in the first answer, and from then on removes the reasoning of such a model.
   */
  let startWithReasoning = false
  const withoutThoughts = () => {
    const middleware = extractReasoningMiddleware({ tagName: 'think', startWithReasoning })
    return wrapLanguageModel({ model: service(name), middleware })
  }

  async function ask(prompt: Prompt, stopped: AbortSignal, take: (part: Part) => Promise<void> | void): Promise<void> {
    const silence = new AbortController()
    const abortSignal = AbortSignal.any([stopped, silence.signal])
    const timer = setTimeout(() => silence.abort(new DOMException('', 'TimeoutError')), SILENCE_TIMEOUT_MS)
    try {
      const steps = { stopWhen: stepCountIs(MAX_STEPS), prepareStep }
      const model = withoutThoughts()
      // Without `onError`, the library would log the whole conversation with each error.
      const { fullStream } = streamText({ ...prompt, ...steps, model, abortSignal, maxRetries: 1, onError() {} })
      let parts = 0
      for await (const part of fullStream) {
        timer.refresh()
        if (part.type === 'error') throw part.error
        if (++parts > MAX_PARTS) throw CUT_OFF
        startWithReasoning ||= part.type === 'text-delta' && part.text.includes('</think>')
        await take(part)
      }
      abortSignal.throwIfAborted()
    } catch (failure) {
      stopped.throwIfAborted()
      // Perhaps the whole answer was mistaken for reasoning, so the next answer is read normally again.
      if (failure === NO_TEXT) startWithReasoning = false
      const { said, cause } = explainModelError(failure)
      console.error('模型没有答完', cause)
      throw new ApiError(502, said, 'MODEL_FAILED')
    } finally {
      clearTimeout(timer)
      // Aborts the request, which would otherwise go on although nobody reads the response.
      silence.abort()
    }
  }

  return {
    async answer(writer, before, messageId) {
      const { world, turn, stopped } = writer
      const { userId, text } = turn
      const asked: ChatMessage = messagesOf(world).find(userId, messageId) ?? { userId, role: 'user', content: text }
      const enclosures = await attachmentsOf(world, [...before, asked], canSee)
      const messages = conversationOf(writer, before, asked, enclosures)
      const prompt = { system: systemPrompt(world, userId), messages, tools: toolsFor(writer, messageId) }
      const reply = new ModelReply(writer)
      const stoppedId = `${messageId}:stopped`
      // If the user asks again after a stop, the new answer replaces what was kept of the stopped one.
      for (const each of messagesOf(world).all(userId)) if (each.clientId === stoppedId) messagesOf(world).remove(each)
      try {
        await ask(prompt, stopped, (part) => reply.handlePart(part))
      } catch (failure) {
        // If the answer was stopped, the chat still keeps what its tools have done: otherwise the model would do it
        // again.
        if (reply.hasDone && stopped.aborted) writer.saveStopped(['', ...reply.unsaid].join('\n\n'), stoppedId)
        if (!(reply.hasDone && failure instanceof ApiError)) throw failure
        await reply.end(`${failure.message}。`)
      }
    },
    async write(task, stopped = new AbortController().signal, onPiece) {
      const filter = placeholderFilter()
      let text = ''
      await ask(writingPrompt(task), stopped, (part) => {
        const isOver = part.type === 'finish'
        // An incomplete text counts as a failure. Otherwise half a document could replace the whole one.
        const half = isOver && INCOMPLETE[part.finishReason]
        if (half) throw half
        const piece = part.type === 'text-delta' ? filter.add(part.text) : isOver ? filter.end() : ''
        text += piece
        if (piece) onPiece?.(piece)
        if (isOver && !text.trim()) throw NO_TEXT
      })
      return text.trim()
    },
  }
}

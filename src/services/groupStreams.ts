import { ApiError } from '@/core/http/ApiError'
import { streamEventSource, type StreamEvent } from '@/core/http/eventStream'
import { pathSegment } from '@/core/http/pathSegment'
import { whenServerReturns } from '@/core/link/whenServerReturns'

/** What happens in a group, by its type; its data are unchecked. */
export type GroupStreamEvent = StreamEvent

export interface GroupStreamHandlers {
  onEvent(event: GroupStreamEvent): void
  /** Tells whether the stream had been open before: then something may have been missed. */
  onOpen?(hadOpened: boolean): void
  onClose?(): void
  onError?(error: Error): void
}

const LONGEST_WAIT_MS = 30_000

const asError = (failure: unknown): Error => (failure instanceof Error ? failure : new Error(String(failure)))

/** A refused login stays refused, and an impossible id never becomes one; all else may pass. */
const isFinal = (error: Error): boolean =>
  error instanceof ApiError ? error.code === 'INVALID_ID' : /Stream error: 40[13]/.test(error.message)

/** Keeps a group's stream alive: it comes back after every break until it is stopped or refused. */
function subscribe(groupId: string, handlers: GroupStreamHandlers): () => void {
  let isStopped = false
  let attempt = 0
  let hadOpened = false
  let controller = new AbortController()
  let timer: ReturnType<typeof setTimeout>

  const onEvent = (event: GroupStreamEvent) => {
    if (event.type !== 'ping') attempt = 0
    handlers.onEvent(event)
  }
  const onOpen = () => {
    attempt = 0
    handlers.onOpen?.(hadOpened)
    hadOpened = true
  }
  const reconnect = () => {
    if (isStopped) return
    timer = setTimeout(() => void connect(), Math.min(1000 * 2 ** attempt, LONGEST_WAIT_MS))
    attempt += 1
  }
  const connect = async () => {
    const own = (controller = new AbortController())
    try {
      await streamEventSource(`/groups/${pathSegment(groupId)}/stream`, onEvent, own.signal, onOpen)
      if (own.signal.aborted) return
      handlers.onClose?.()
    } catch (failure) {
      if (own.signal.aborted) return
      const error = asError(failure)
      isStopped = isFinal(error)
      handlers.onError?.(error)
    }
    reconnect()
  }

  /** What was open before the link went may hang for minutes without a word. */
  const stopWatching = whenServerReturns(() => {
    if (isStopped) return
    clearTimeout(timer)
    controller.abort()
    attempt = 0
    void connect()
  })

  void connect()
  return () => {
    isStopped = true
    stopWatching()
    clearTimeout(timer)
    controller.abort()
  }
}

/** The id of the quoted message, or also that of the voice message that the question is about. */
type Quote = string | { quotedMessageId?: string; messageId?: string }

/** Asks the assistant into a group's conversation and follows its answer. */
function streamAgentReply(groupId: string, content: string, handlers: GroupStreamHandlers, quote?: Quote): () => void {
  const { quotedMessageId, messageId } = typeof quote === 'string' ? { quotedMessageId: quote } : (quote ?? {})
  const query = new URLSearchParams({
    content,
    ...(quotedMessageId && { quotedMessageId }),
    ...(messageId && { messageId }),
  })
  const controller = new AbortController()
  const { signal } = controller
  const follow = async () => {
    try {
      const path = `/groups/${pathSegment(groupId)}/ai/stream?${query.toString()}`
      await streamEventSource(
        path,
        (event) => handlers.onEvent(event),
        signal,
        () => handlers.onOpen?.(false),
      )
    } catch (failure) {
      if (!signal.aborted) handlers.onError?.(asError(failure))
    }
    if (!signal.aborted) handlers.onClose?.()
  }
  void follow()
  return () => controller.abort()
}

/** Apart from the other calls: the first page asks for a group's badge, and streams nothing. */
export const GroupStreams = { subscribe, streamAgentReply }

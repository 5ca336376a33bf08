import { ApiError } from '@/core/http/ApiError'
import { streamEventSource, type StreamEvent } from '@/core/http/eventStream'
import { pathSegment } from '@/core/http/pathSegment'
import { whenServerReturns } from '@/core/link/whenServerReturns'

/** An event in a group. Only its type is checked, not its data. */
export type GroupStreamEvent = StreamEvent

export interface GroupStreamHandlers {
  onEvent(event: GroupStreamEvent): void
  /** `hadOpened` is true after a reconnect: events may have been missed meanwhile. */
  onOpen?(hadOpened: boolean): void
  onClose?(): void
  onError?(error: Error): void
}

const MAX_RETRY_DELAY_MS = 30_000

const asError = (failure: unknown): Error => (failure instanceof Error ? failure : new Error(String(failure)))

/** Whether reconnecting is useless: after a refused login, or for an invalid id. Other failures may be temporary. */
const isFinal = (error: Error): boolean =>
  error instanceof ApiError ? error.code === 'INVALID_ID' : /Stream error: 40[13]/.test(error.message)

/** Receives a group's events. Reconnects after every interruption, until it is stopped or refused. */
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
    timer = setTimeout(() => void connect(), Math.min(1000 * 2 ** attempt, MAX_RETRY_DELAY_MS))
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

  /** Reconnects when the server is back: a stream from before the interruption may hang for minutes without error. */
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

/** The id of the quoted message. The object can also name the voice message that contains the question. */
type Quote = string | { quotedMessageId?: string; messageId?: string }

/** Asks the assistant a question in a group and streams its answer. */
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

/**
 * Separate from `GroupsApi`, which the app loads at every start to count unread messages. With the code for streams in
 * it, the start would take longer.
 */
export const GroupStreams = { subscribe, streamAgentReply }

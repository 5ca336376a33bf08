import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'
import { getApiBaseUrl } from '../platform/apiHost'
import { apiClient } from './apiClient'
import { ApiError } from './ApiError'
import { notifyGlobalErrorHandler, parseErrorResponse } from './httpCore'
import { parseAnswer } from './parseAnswer'

/** A server-sent event. The stream has a line with the event's name, followed by lines with one JSON text each. */
export interface StreamEvent {
  type: string
  data?: unknown
}

interface Received {
  event: StreamEvent
  /** The same event with its JSON text unparsed. A listener that throws an error for `event` gets this one instead. */
  raw: StreamEvent
}

/** Parses the chunks of a stream into events. An incomplete line is kept until the next chunk. */
class EventLineReader {
  private readonly decoder = new TextDecoder()
  private rest = ''
  private name = ''

  read(piece: Uint8Array): Received[] {
    const lines = (this.rest + this.decoder.decode(piece, { stream: true })).split('\n')
    this.rest = lines.pop()!
    return lines.flatMap((line) => this.readLine(line) ?? [])
  }

  private readLine(line: string): Received | undefined {
    if (!line.trim()) this.name = ''
    else if (line.startsWith('event:')) this.name = line.slice(6).trim()
    else if (line.startsWith('data:')) return this.readData(line.slice(5).trim())
    return undefined
  }

  private readData(text: string): Received | undefined {
    if (!text) return undefined
    const raw = { type: this.name || 'error', data: { message: text } }
    try {
      return { event: parseAnswer(text) as StreamEvent, raw }
    } catch {
      return { event: raw, raw }
    }
  }
}

/** Opens a stream. It has no timeout: only the caller's signal aborts it. */
async function openStream(path: string, signal?: AbortSignal): Promise<Response> {
  if (!networkStatusMonitor.canRequest()) throw new ApiError('网络不可用', 0, 'Offline', 'OFFLINE')
  const token = apiClient.getToken()
  const answer = await fetch(getApiBaseUrl() + path, {
    headers: { Authorization: `Bearer ${token ?? ''}`, Accept: 'text/event-stream' },
    signal,
  })
  // If the session has expired, this asks the user to sign in again.
  if (answer.status === 401) notifyGlobalErrorHandler(await parseErrorResponse(answer.clone()), token)
  return answer
}

async function* receive(answer: Response, signal?: AbortSignal): AsyncGenerator<Received, void, undefined> {
  if (!answer.body) throw new Error('No response body')
  const lines = new EventLineReader()
  const reader = answer.body.getReader()
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    for (const received of lines.read(piece.value)) {
      // A chunk may contain several events. After an abort, the remaining ones must not be delivered.
      if (signal?.aborted) throw new DOMException('The stream was stopped', 'AbortError')
      yield received
    }
  }
}

interface RefusalBody {
  message?: string
  error?: { message?: string }
}

/** The error message in a response body. A body that isn't JSON is the message itself. */
function refusalText(text: string): string {
  try {
    const body = JSON.parse(text) as RefusalBody | null
    return body?.error?.message || body?.message || ''
  } catch {
    return text
  }
}

/** Opens a stream and yields its events. A caller that stops reading must also abort `signal` to close it. */
export async function* createStreamGenerator(
  path: string,
  query: URLSearchParams,
  signal?: AbortSignal,
): AsyncGenerator<StreamEvent, void, undefined> {
  const answer = await openStream(`${path}?${query.toString()}`, signal)
  if (!answer.ok) throw new Error(refusalText(await answer.text()) || `Stream error: ${answer.status}`)
  for await (const { event } of receive(answer, signal)) yield event
}

/** Opens a stream and calls `onEvent` for each event, until the server closes the stream. */
export async function streamEventSource(
  path: string,
  onEvent: (event: StreamEvent) => void,
  signal?: AbortSignal,
  onOpen?: () => void,
): Promise<void> {
  const answer = await openStream(path, signal)
  if (!answer.ok) {
    const detail = refusalText(await answer.text())
    throw new Error(`Stream error: ${answer.status}${detail && ` ${detail}`}`)
  }
  onOpen?.()
  for await (const received of receive(answer, signal)) deliver(onEvent, received)
}

/**
 * Calls the listener. If it throws, calls it again with the unparsed event. The listener's errors never close the
 * stream.
 */
function deliver(onEvent: (event: StreamEvent) => void, { event, raw }: Received): void {
  for (const each of new Set([event, raw])) {
    try {
      return onEvent(each)
    } catch (failure) {
      appLogger.error('[Stream] 事件处理失败', { type: raw.type, error: failureText(failure) })
    }
  }
}

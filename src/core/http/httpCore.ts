import { browserIsOnline } from '../link/networkService'
import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { appLogger } from '../log/appLogger'
import { traceContext } from '../log/traceContext'
import { getPlatformName } from '../platform/platform'
import { generateUuid } from '../storage/generateUuid'
import { keyValueStore } from '../storage/keyValueStore'
import { ApiError } from './ApiError'
import { markTransportFailure } from './transportFailure'

export const DEFAULT_TIMEOUT_MS = 60_000

const TOKEN_KEY = 'token'
const DEVICE_ID_KEY = 'deviceId'

export const getStoredToken = (): string | null => keyValueStore.read(TOKEN_KEY)

export function storeToken(token: string | null): void {
  if (token) keyValueStore.write(TOKEN_KEY, token)
  else keyValueStore.remove(TOKEN_KEY)
}

export interface HeaderOptions {
  token?: string | null
  includeJsonContentType?: boolean
}

/** The headers of an API request, with its trace id, the device and the user's token. */
export function buildRequestHeaders({ token, includeJsonContentType = true }: HeaderOptions = {}): Record<
  string,
  string
> {
  const sessionId = traceContext.getSessionId()
  return {
    ...(includeJsonContentType && { 'Content-Type': 'application/json' }),
    ...(token && { Authorization: `Bearer ${token}` }),
    'X-Trace-Id': traceContext.startRequest(),
    ...(sessionId && { 'X-Session-Id': sessionId }),
    'X-Platform': getPlatformName(),
    'X-Device-Id': deviceId(),
  }
}

function deviceId(): string {
  const stored = keyValueStore.read(DEVICE_ID_KEY)
  if (stored) return stored
  const id = generateUuid()
  keyValueStore.write(DEVICE_ID_KEY, id)
  return id
}

export function serializeBody(body: unknown): BodyInit | undefined {
  if (body instanceof FormData) return body
  return body ? JSON.stringify(body) : undefined
}

type ErrorHandler = (error: ApiError) => void
let globalErrorHandler: ErrorHandler | null = null

/**
 * Sets the handler for the errors of all requests. The handler ends the session if the server no longer accepts the
 * token.
 */
export function setGlobalErrorHandler(handler: ErrorHandler | null): void {
  globalErrorHandler = handler
}

/** Errors of requests with an older token are ignored: they say nothing about the user who has signed in since. */
export function notifyGlobalErrorHandler(error: ApiError, sentToken?: string | null): void {
  if (!sentToken || sentToken === getStoredToken()) globalErrorHandler?.(error)
}

interface ErrorBody {
  message?: string
  code?: string
  error?: { message?: string; code?: string }
}

export async function parseErrorResponse(answer: Response): Promise<ApiError> {
  const body = (await answer.json().catch(() => null)) as ErrorBody | null
  const message = body?.error?.message || body?.message || `HTTP error! status: ${answer.status}`
  return new ApiError(message, answer.status, answer.statusText, body?.error?.code || body?.code)
}

interface RequestPlace {
  method: string
  endpoint: string
}

interface SentRequest extends RequestPlace {
  token: string | null
}

/**
 * Converts an error response into the error to throw. Also informs the network monitor, the log and the global error
 * handler.
 */
export async function handleErrorResponse(
  answer: Response,
  { method, endpoint, token }: SentRequest,
): Promise<ApiError> {
  if (answer.status >= 500 || answer.status === 429) networkStatusMonitor.reportFailure('gateway')
  else networkStatusMonitor.reportSuccess()
  const error = await parseErrorResponse(answer)
  httpErrorLog({ method, endpoint, status: answer.status, message: error.message })
  notifyGlobalErrorHandler(error, token)
  return error
}

export const timeoutError = (): ApiError => new ApiError('请求超时，请检查网络连接', 408, 'Request Timeout')
export const abortedError = (): ApiError => new ApiError('请求已取消', 0, 'Aborted', 'ABORTED')

/** Converts an exception of `fetch` or of reading the response into the error to throw. */
export function normalizeFetchError(
  failure: unknown,
  { method, endpoint, token, timedOut }: SentRequest & { timedOut: boolean },
): unknown {
  if (failure instanceof ApiError) return failure
  if (timedOut) {
    const error = timeoutError()
    networkStatusMonitor.reportFailure('transport')
    notifyGlobalErrorHandler(error, token)
    return error
  }
  if ((failure as Error | undefined)?.name === 'AbortError') return abortedError()
  networkStatusMonitor.reportFailure('transport')
  httpErrorLog({ method, endpoint, status: 0, message: (failure as Error | undefined)?.message || String(failure) })
  return markTransportFailure(failure)
}

const MAX_LOGGED_KEYS = 100
const loggedKeys = new Set<string>()

const UUID = /^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/i
const LONG_ID = /^[A-Za-z\d][\w-]{15,}$/
const isId = (segment: string): boolean => UUID.test(segment) || /^\d+$/.test(segment) || LONG_ID.test(segment)

/** Logs each kind of server error only once until the app is reloaded, so that an outage doesn't fill the log. */
export function httpErrorLog({
  method,
  endpoint,
  status,
  message,
}: RequestPlace & { status: number; message: string }): void {
  if (status >= 400 && status < 500) return
  if (status === 0 && !browserIsOnline()) return
  const path = endpoint
    .replace(/\?.*$/s, '')
    .split('/')
    .map((segment) => (isId(segment) ? ':id' : segment))
    .join('/')
  const key = `${method} ${path} ${status}`
  if (loggedKeys.has(key) || loggedKeys.size >= MAX_LOGGED_KEYS) return
  loggedKeys.add(key)
  appLogger[status === 0 ? 'warn' : 'error'](`[HTTP] ${key}`, { method, endpoint, status, message })
}

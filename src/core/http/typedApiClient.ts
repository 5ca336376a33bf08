import { getApiBaseUrl } from '../platform/apiHost'
import { ApiError } from './ApiError'
import {
  abortedError,
  buildRequestHeaders,
  DEFAULT_TIMEOUT_MS,
  getStoredToken,
  notifyGlobalErrorHandler,
  parseErrorResponse,
  timeoutError,
} from './httpCore'
import { parseAnswer } from './parseAnswer'
import { pathSegment } from './pathSegment'
import { markTransportFailure } from './transportFailure'

type QueryValue = string | number | boolean | null | undefined
type Query = Record<string, QueryValue | QueryValue[] | Record<string, QueryValue>>

export interface TypedOptions extends Omit<RequestInit, 'body' | 'method' | 'headers'> {
  headers?: Record<string, string>
  params?: { path?: Record<string, string | number | null | undefined>; query?: Query }
  body?: unknown
}

export interface TypedResult<T> {
  data?: T
  response: Response
}

const isGiven = (value: unknown): boolean => value !== null && value !== undefined

function queryPairs(name: string, value: Query[string]): string[] {
  if (!isGiven(value)) return []
  if (Array.isArray(value)) return value.flatMap((item) => queryPairs(name, item))
  if (typeof value === 'object')
    return Object.entries(value!).flatMap(([field, item]) => queryPairs(`${name}[${field}]`, item))
  return [`${name}=${encodeURIComponent(value!)}`]
}

function buildUrl(template: string, { path = {}, query = {} }: NonNullable<TypedOptions['params']> = {}): string {
  const filled = template.replace(/\{(\w+)\}/g, (placeholder, name: string) => {
    const value = path[name]
    return value === null || value === undefined ? placeholder : pathSegment(value)
  })
  const pairs = Object.entries(query).flatMap(([name, value]) => queryPairs(name, value))
  return getApiBaseUrl() + filled + (pairs.length ? `?${pairs.join('&')}` : '')
}

/**
 * Sends a request that the caller can cancel by `signal`. It fails after a minute without a response. Reading the body
 * has no timeout.
 */
export async function fetchWithTimeout(url: string, init: RequestInit = {}): Promise<Response> {
  const { signal } = init
  const controller = new AbortController()
  const cancel = () => controller.abort()
  if (signal?.aborted) cancel()
  signal?.addEventListener('abort', cancel)
  let timedOut = false
  const timer = setTimeout(() => {
    timedOut = true
    cancel()
  }, DEFAULT_TIMEOUT_MS)
  try {
    return await fetch(url, { ...init, signal: controller.signal })
  } catch (failure) {
    if (timedOut) {
      const error = timeoutError()
      notifyGlobalErrorHandler(error)
      throw error
    }
    throw signal?.aborted ? abortedError() : markTransportFailure(failure)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', cancel)
  }
}

async function readData(answer: Response): Promise<unknown> {
  if (answer.status === 204 || answer.headers.get('Content-Length') === '0') return undefined
  const text = await answer.text().catch((failure: unknown) => {
    throw markTransportFailure(failure)
  })
  return parseAnswer(text)
}

const verb =
  (method: string) =>
  async <T>(template: string, { params, body, headers, ...init }: TypedOptions = {}): Promise<TypedResult<T>> => {
    const isForm = body instanceof FormData
    const token = getStoredToken()
    const response = await fetchWithTimeout(buildUrl(template, params), {
      ...init,
      method,
      body: body === undefined || isForm ? body : JSON.stringify(body),
      headers: {
        ...(body !== undefined && !isForm && { 'Content-Type': 'application/json' }),
        ...headers,
        ...buildRequestHeaders({ token, includeJsonContentType: false }),
      },
    })
    if (!response.ok) {
      const error = await parseErrorResponse(response)
      notifyGlobalErrorHandler(error, token)
      throw error
    }
    return { data: (await readData(response)) as T | undefined, response }
  }

/**
 * The client for paths with placeholders, such as "/todos/{id}". Unlike `apiClient`, it also sends requests while the
 * network monitor reports "offline", and doesn't tell the monitor whether they succeed.
 */
export const typedApiClient = {
  GET: verb('GET'),
  POST: verb('POST'),
  PUT: verb('PUT'),
  PATCH: verb('PATCH'),
  DELETE: verb('DELETE'),
}

export function unwrapData<T>({ data, response }: TypedResult<T>): T {
  if (data !== undefined && data !== null) return data
  throw new ApiError(`响应体为空（HTTP ${response.status}）`, response.status, response.statusText)
}

export function assertOk({ response }: TypedResult<unknown>): void {
  if (!response.ok) throw new ApiError(`HTTP error! status: ${response.status}`, response.status, response.statusText)
}

import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { API_BASE_URL } from '../platform/apiHost'
import { ApiError } from './ApiError'
import {
  buildRequestHeaders,
  DEFAULT_TIMEOUT_MS,
  getStoredToken,
  handleErrorResponse,
  normalizeFetchError,
  notifyGlobalErrorHandler,
  parseErrorResponse,
  serializeBody,
  setGlobalErrorHandler,
  storeToken,
  timeoutError,
} from './httpCore'
import { parseAnswer } from './parseAnswer'
import { markTransportFailure } from './transportFailure'

type Params = Record<string, unknown>

/**
 * The caller's headers override the default ones, but only if the names have the same capital letters. With
 * "content-type" instead of "Content-Type", both values would be sent.
 */
interface RequestOptions extends Omit<RequestInit, 'headers' | 'signal'> {
  headers?: Record<string, string>
}

const readJsonBody = async (answer: Response): Promise<unknown> => parseAnswer(await answer.text())

function withQuery(path: string, params?: Params): string {
  const entries = Object.entries(params ?? {}).filter(([, value]) => value !== null && value !== undefined)
  const query = new URLSearchParams(entries.map(([name, value]) => [name, String(value)])).toString()
  return query ? `${path}?${query}` : path
}

/** The client for REST requests. It never retries: only the caller knows whether a request may be sent twice. */
class ApiClient {
  readonly baseUrl = API_BASE_URL
  private token = getStoredToken()

  setToken(token: string | null): void {
    this.token = token
    storeToken(token)
  }

  /** Reads the stored token each time, because another part of the app may have just stored a new one. */
  getToken(): string | null {
    this.token = getStoredToken() ?? this.token
    return this.token
  }

  setGlobalErrorHandler = setGlobalErrorHandler

  get = <T>(path: string, params?: Params, timeoutMs?: number): Promise<T> =>
    this.request(withQuery(path, params), {}, timeoutMs)

  /** Returns the response as a Blob, without reading its content: reading several megabytes would block the page. */
  getBlob = async (path: string, params?: Params): Promise<Blob> => {
    const read: BodyReader<Blob> = (answer, wait) => {
      wait(WHOLE_BODY_TIMEOUT_MS)
      return answer.blob()
    }
    return (await this.receive(withQuery(path, params), {}, DEFAULT_TIMEOUT_MS, read)).body
  }

  post = <T>(path: string, body?: unknown, timeoutMs?: number): Promise<T> =>
    this.request(path, { method: 'POST', body: serializeBody(body) }, timeoutMs)

  postText = (path: string, body?: unknown, timeoutMs?: number): Promise<string> =>
    this.request(path, { method: 'POST', body: serializeBody(body) }, timeoutMs, (text) => text)

  put = <T>(path: string, body?: unknown, timeoutMs?: number): Promise<T> =>
    this.request(path, { method: 'PUT', body: serializeBody(body) }, timeoutMs)

  patch = <T>(path: string, body?: unknown, timeoutMs?: number): Promise<T> =>
    this.request(path, { method: 'PATCH', body: serializeBody(body) }, timeoutMs)

  delete = <T>(path: string, timeoutMs?: number): Promise<T> => this.request(path, { method: 'DELETE' }, timeoutMs)

  deleteWithBody = <T>(path: string, body?: unknown): Promise<T> =>
    this.request(path, { method: 'DELETE', body: serializeBody(body) })

  getWithVault = (path: string, vaultToken: string): Promise<Response> => this.vault(path, vaultToken, {})

  getWithVaultJson = async <T>(path: string, vaultToken: string): Promise<T> =>
    (await readJsonBody(await this.vault(path, vaultToken, {}))) as T

  deleteWithVault = async <T>(path: string, vaultToken: string): Promise<T> =>
    (await readJsonBody(await this.vault(path, vaultToken, { method: 'DELETE' }))) as T

  postWithVault = async <T>(path: string, vaultToken: string, body?: unknown, timeoutMs?: number): Promise<T> =>
    (await readJsonBody(
      await this.vault(path, vaultToken, { method: 'POST', body: serializeBody(body) }, timeoutMs),
    )) as T

  patchWithVault = async <T>(path: string, vaultToken: string, body?: unknown): Promise<T> =>
    (await readJsonBody(await this.vault(path, vaultToken, { method: 'PATCH', body: serializeBody(body) }))) as T

  async request<T>(
    path: string,
    init: RequestOptions = {},
    timeoutMs = DEFAULT_TIMEOUT_MS,
    parse: (text: string) => unknown = parseAnswer,
  ): Promise<T> {
    const { status, body } = await this.receive(path, init, timeoutMs, readText)
    try {
      return parse(body) as T
    } catch (cause) {
      throw new ApiError('响应解析失败', status, 'InvalidResponse', 'INVALID_RESPONSE', cause)
    }
  }

  private async receive<Body>(path: string, init: RequestOptions, timeoutMs: number, read: BodyReader<Body>) {
    const sent = { method: (init.method ?? 'GET').toUpperCase(), endpoint: path, token: this.token }
    if (!networkStatusMonitor.canRequest()) throw new ApiError('网络不可用', 0, 'Offline', 'OFFLINE')
    const clock = startTimeout(timeoutMs)
    try {
      const answer = await fetch(this.baseUrl + path, { ...init, headers: this.headers(init), signal: clock.signal })
      if (!answer.ok) throw await handleErrorResponse(answer, sent)
      networkStatusMonitor.reportSuccess()
      return { status: answer.status, body: await read(answer, clock.restart) }
    } catch (failure) {
      throw normalizeFetchError(failure, { ...sent, timedOut: clock.ranOut() })
    } finally {
      clock.stop()
    }
  }

  /**
   * Sends a request for the private space. The request isn't logged, and is also sent while the network monitor reports
   * "offline".
   */
  async vault(
    path: string,
    vaultToken: string,
    init: RequestOptions,
    timeoutMs = DEFAULT_TIMEOUT_MS,
  ): Promise<Response> {
    const token = this.getToken()
    const headers = { ...this.headers({ body: init.body }), 'X-Vault-Token': vaultToken, ...init.headers }
    const clock = startTimeout(timeoutMs)
    const refuse = (error: ApiError): never => {
      notifyGlobalErrorHandler(error, token)
      throw error
    }
    let answer: Response
    try {
      answer = await fetch(this.baseUrl + path, { ...init, headers, signal: clock.signal })
    } catch (failure) {
      if (clock.ranOut()) return refuse(timeoutError())
      throw markTransportFailure(failure)
    } finally {
      clock.stop()
    }
    return answer.ok ? answer : refuse(await parseErrorResponse(answer))
  }

  private headers(init: RequestOptions): Record<string, string> {
    const includeJsonContentType = !(init.body instanceof FormData)
    return { ...buildRequestHeaders({ token: this.token, includeJsonContentType }), ...init.headers }
  }
}

/** Reads the body of a response. `wait` restarts the timeout. */
type BodyReader<Body> = (answer: Response, wait: (timeoutMs?: number) => void) => Promise<Body>

/** The timeout for a body that is read as a whole. It is long, because the progress isn't known. */
const WHOLE_BODY_TIMEOUT_MS = 10 * 60_000

/** How many characters are read without a pause. Reading and parsing megabytes at once would block the app. */
const CHARACTERS_PER_PIECE = 250_000
const pause = () => new Promise((resolve) => setTimeout(resolve))

/** Reads a body as text. Every chunk restarts the timeout: a response may take long, but one that stalls is aborted. */
const readText: BodyReader<string> = async (answer, wait) => {
  const reader = answer.body?.getReader()
  if (!reader) return answer.text()
  const decoder = new TextDecoder()
  let text = ''
  let pausedAt = 0
  for (;;) {
    wait()
    const { done, value } = await reader.read()
    text += done ? decoder.decode() : decoder.decode(value, { stream: true })
    if (text.length - pausedAt > CHARACTERS_PER_PIECE || (done && pausedAt)) {
      pausedAt = text.length
      await pause()
    }
    if (done) return text
  }
}

/** Aborts a request when no response arrives in time. */
function startTimeout(timeoutMs: number) {
  const controller = new AbortController()
  let ranOut = false
  const start = (ms = timeoutMs) =>
    setTimeout(() => {
      ranOut = true
      controller.abort()
    }, ms)
  let timer = start()
  const stop = () => clearTimeout(timer)
  const restart = (ms?: number) => {
    stop()
    timer = start(ms)
  }
  return { signal: controller.signal, stop, restart, ranOut: () => ranOut }
}

export const apiClient = new ApiClient()

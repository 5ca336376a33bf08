import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { ApiError } from './ApiError'
import { API_BASE_URL } from './apiHost'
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

type Params = Record<string, unknown>

const parseJson = (text: string): unknown => (text === '' ? undefined : JSON.parse(text))

const readJsonBody = async (answer: Response): Promise<unknown> => parseJson(await answer.text())

function withQuery(path: string, params?: Params): string {
  const entries = Object.entries(params ?? {}).filter(([, value]) => value !== null && value !== undefined)
  const query = new URLSearchParams(entries.map(([name, value]) => [name, String(value)])).toString()
  return query ? `${path}?${query}` : path
}

/** The road of every REST call. It never tries again: that is for those who know whether it may happen twice. */
class ApiClient {
  readonly baseUrl = API_BASE_URL
  private token = getStoredToken()

  setToken(token: string | null): void {
    this.token = token
    storeToken(token)
  }

  /** Also adopts a token that another part of the app has stored. */
  getToken(): string | null {
    this.token = getStoredToken() ?? this.token
    return this.token
  }

  setGlobalErrorHandler = setGlobalErrorHandler

  get = <T>(path: string, params?: Params, timeoutMs?: number): Promise<T> =>
    this.request(withQuery(path, params), {}, timeoutMs)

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
    init: RequestInit = {},
    timeoutMs = DEFAULT_TIMEOUT_MS,
    parse: (text: string) => unknown = parseJson,
  ): Promise<T> {
    const sent = { method: (init.method ?? 'GET').toUpperCase(), endpoint: path, token: this.token }
    if (!networkStatusMonitor.canRequest()) throw new ApiError('网络不可用', 0, 'Offline', 'OFFLINE')
    const clock = startTimeout(timeoutMs)
    try {
      const answer = await fetch(this.baseUrl + path, { ...init, headers: this.headers(init), signal: clock.signal })
      clock.stop()
      if (!answer.ok) throw await handleErrorResponse(answer, sent)
      networkStatusMonitor.reportSuccess()
      const text = await answer.text()
      try {
        return parse(text) as T
      } catch (cause) {
        throw new ApiError('响应解析失败', answer.status, 'InvalidResponse', 'INVALID_RESPONSE', cause)
      }
    } catch (failure) {
      clock.stop()
      throw normalizeFetchError(failure, { ...sent, timedOut: clock.ranOut() })
    }
  }

  /** Requests of the private space: sent whatever the monitor says, and never logged. */
  async vault(path: string, vaultToken: string, init: RequestInit, timeoutMs = DEFAULT_TIMEOUT_MS): Promise<Response> {
    const token = this.getToken()
    const clock = startTimeout(timeoutMs)
    try {
      const headers = { ...this.headers({ body: init.body }), 'X-Vault-Token': vaultToken, ...headerRecord(init) }
      const answer = await fetch(this.baseUrl + path, { ...init, headers, signal: clock.signal })
      if (answer.ok) return answer
      const error = await parseErrorResponse(answer)
      notifyGlobalErrorHandler(error, token)
      throw error
    } catch (failure) {
      if (!clock.ranOut()) throw failure
      const error = timeoutError()
      notifyGlobalErrorHandler(error, token)
      throw error
    } finally {
      clock.stop()
    }
  }

  private headers(init: RequestInit): Record<string, string> {
    const includeJsonContentType = !(init.body instanceof FormData)
    return { ...buildRequestHeaders({ token: this.token, includeJsonContentType }), ...headerRecord(init) }
  }
}

const headerRecord = ({ headers }: RequestInit): Record<string, string> => ({ ...(headers as Record<string, string>) })

/** Aborts a request that got no answer in time; reading the body afterwards is not timed. */
function startTimeout(timeoutMs: number) {
  const controller = new AbortController()
  let ranOut = false
  const timer = setTimeout(() => {
    ranOut = true
    controller.abort()
  }, timeoutMs)
  return { signal: controller.signal, stop: () => clearTimeout(timer), ranOut: () => ranOut }
}

export const apiClient = new ApiClient()

import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../server/testServer'
import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { apiClient } from './apiClient'
import { ApiError } from './ApiError'
import { classifyError } from './classifyError'
import { setGlobalErrorHandler } from './httpCore'
import { pathSegment } from './pathSegment'
import { typedApiClient, unwrapData } from './typedApiClient'

const answers: (Response | Error)[] = []
const requests: { url: string; init: RequestInit }[] = []
const heard = vi.fn()

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  answers.length = requests.length = 0
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    requests.push({ url, init })
    const answer = answers.shift() ?? new Response('{}')
    if (answer instanceof Error) throw answer
    return answer
  })
  setGlobalErrorHandler(heard.mockReset())
})
afterEach(() => {
  vi.restoreAllMocks()
  networkStatusMonitor.reset()
  setGlobalErrorHandler(null)
  apiClient.setToken(null)
  vi.useRealTimers()
})

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => undefined,
    (failure: unknown) => failure,
  )
const headersOf = (at: number) => new Headers(requests[at]?.init.headers)

/** A server that never responds. */
const staySilent = () =>
  vi.stubGlobal(
    'fetch',
    (_: string, { signal }: RequestInit) =>
      new Promise((_resolve, reject) => signal!.addEventListener('abort', () => reject(signal!.reason as Error))),
  )

test('offline, `apiClient` sends nothing, but the typed client and the private space do', async () => {
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValueOnce(false)
  expect(await failureOf(apiClient.get('/diaries'))).toMatchObject({
    message: '网络不可用',
    status: 0,
    code: 'OFFLINE',
  })
  expect(requests).toHaveLength(0)
  await typedApiClient.GET('/diaries')
  await apiClient.getWithVaultJson('/privacy/vault/files', 'vault-token')
  expect(requests).toHaveLength(2)
  expect(headersOf(1).get('X-Vault-Token')).toBe('vault-token')
})

test.each([
  [
    json({ error: { message: '已存在', code: 'DUPLICATE' } }, 409),
    { message: '已存在', status: 409, code: 'DUPLICATE' },
  ],
  [json({ message: '已存在', code: 'DUPLICATE' }, 409), { message: '已存在', code: 'DUPLICATE' }],
  [new Response('<html>', { status: 409 }), { message: 'HTTP error! status: 409', code: undefined }],
  [new Response('<html>'), { message: '响应解析失败', status: 200, code: 'INVALID_RESPONSE' }],
])('response %#: the caller gets an error that says what happened', async (answer, error) => {
  answers.push(answer)
  expect(await failureOf(apiClient.get('/diaries'))).toMatchObject(error)
  expect(heard).toHaveBeenCalledTimes(answer.ok ? 0 : 1)
})

test.each([
  [new Response(null, { status: 204 }), 0],
  [json({}, 404), 0],
  [json({}, 429), 1],
  [json({}, 503), 1],
  [new TypeError('Failed to fetch'), 1],
])('response %#: the monitor learns whether the server can be reached', async (answer, failures) => {
  answers.push(answer)
  await failureOf(apiClient.get('/monitor'))
  expect(networkStatusMonitor.get().consecutiveFailures).toBe(failures)
})

test('a request fails after a minute without a response', async () => {
  vi.useFakeTimers()
  staySilent()
  const calls = [apiClient.get('/slow'), typedApiClient.GET('/slow'), apiClient.getWithVault('/slow', 'v')]
  const failures = Promise.all(calls.map(failureOf))
  await vi.advanceTimersByTimeAsync(60_000)
  for (const failure of await failures)
    expect(failure).toMatchObject({ message: '请求超时，请检查网络连接', status: 408, code: undefined })
  expect(heard).toHaveBeenCalledTimes(3)
})

test('a response that stalls is aborted, one that keeps arriving may take longer than a minute', async () => {
  vi.useFakeTimers()
  const speak = (pieces: string[]) =>
    vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
      const body = new ReadableStream<Uint8Array>({
        start: (stream) => signal!.addEventListener('abort', () => stream.error(signal!.reason)),
        async pull(stream) {
          const piece = pieces.shift()
          if (piece === undefined) return new Promise(() => undefined)
          await new Promise((resolve) => setTimeout(resolve, 50_000))
          if (piece) stream.enqueue(new TextEncoder().encode(piece))
          else stream.close()
        },
      })
      return new Response(body)
    })
  speak(['{"a":', '1', '}', ''])
  const whole = apiClient.get('/long')
  await vi.advanceTimersByTimeAsync(200_000)
  expect(await whole).toEqual({ a: 1 })
  speak(['{"a":'])
  const cut = failureOf(apiClient.get('/stalled'))
  await vi.advanceTimersByTimeAsync(110_000)
  expect(await cut).toMatchObject({ status: 408 })
})

test('a request that the caller cancels is not reported as an error', async () => {
  staySilent()
  const controller = new AbortController()
  const call = failureOf(typedApiClient.GET('/slow', { signal: controller.signal }))
  controller.abort()
  expect(await call).toMatchObject({ message: '请求已取消', code: 'ABORTED' })
  expect(heard).not.toHaveBeenCalled()
})

test('parameters without a value are not sent', async () => {
  await apiClient.get('/a', { limit: 5, since: null, q: '早 安' })
  await apiClient.get('/a', { since: undefined })
  await typedApiClient.GET('/projects/{id}', {
    params: { path: { id: 'a b' }, query: { ids: [1, 2], none: [], cursor: null, in: { tag: 'x' }, q: '早 安' } },
  })
  answers.push(new Response(null, { status: 204 }))
  expect(await apiClient.delete('/a')).toBeUndefined()
  expect(requests.map(({ url }) => url.replace(/.*\/api/, ''))).toEqual([
    '/a?limit=5&q=%E6%97%A9+%E5%AE%89',
    '/a',
    '/projects/a%20b?ids=1&ids=2&in[tag]=x&q=%E6%97%A9%20%E5%AE%89',
    '/a',
  ])
})

test('a form is sent without a content type of ours, since the browser has to add its own', async () => {
  await apiClient.post('/upload', new FormData())
  await typedApiClient.POST('/upload', { body: new FormData() })
  await typedApiClient.POST('/upload')
  await typedApiClient.POST('/upload', { body: {} })
  const types = requests.map((_, at) => headersOf(at).get('Content-Type'))
  expect(types).toEqual([null, null, null, 'application/json'])
})

test('an empty response is an error if data are required', async () => {
  answers.push(new Response(null, { status: 204 }))
  expect(await failureOf(typedApiClient.GET('/a').then(unwrapData))).toMatchObject({
    message: '响应体为空（HTTP 204）',
  })
})

test('a late error for the previous user does not end the session of the next one', async () => {
  apiClient.setToken('first')
  answers.push(json({}, 401))
  const late = failureOf(apiClient.get('/auth/me'))
  apiClient.setToken('second')
  await late
  expect(heard).not.toHaveBeenCalled()
})

test('an outage is logged once for each kind of request, without ids and codes', async () => {
  const error = vi.mocked(console.error)
  const failing = (path: string) => {
    answers.push(json({ message: '坏了' }, 502))
    return failureOf(apiClient.get(path))
  }
  await failing('/outage/0b0e7e6a-3c55-4d0e-9a53-1f2f5ad0c111?code=s3cret&isWeb=true')
  await failing('/outage/7c1d4a52-aaaa-4bbb-8ccc-0123456789ab')
  await failing('/outage/42')
  expect(error).toHaveBeenCalledTimes(1)
  expect(error.mock.calls[0]![0]).toContain('[HTTP] GET /outage/:id 502')
  expect(JSON.stringify(error.mock.calls)).not.toContain('s3cret')
})

test.each(['', '.', '..'])('no request is sent for the id %j', async (id) => {
  expect(() => pathSegment(id)).toThrow(ApiError)
  expect(await failureOf(typedApiClient.DELETE('/habits/{id}', { params: { path: { id } } }))).toBeInstanceOf(ApiError)
  expect(requests).toHaveLength(0)
})

test('a lost connection is recognised even if the browser translates its message', async () => {
  const words = () => new TypeError('网络连接已中断。')
  answers.push(words(), words(), words())
  const calls = [apiClient.get('/a'), typedApiClient.GET('/a'), apiClient.getWithVault('/a', 'v')]
  const failures = await Promise.all(calls.map(failureOf))
  expect(failures.map((failure) => classifyError(failure))).toEqual(['transport', 'transport', 'transport'])
})

test('the client works with the local server', async () => {
  const server = createTestServer()
  const user = await signInTo(server)
  expect(await apiClient.get('/auth/me')).toMatchObject({ id: user.id })
  apiClient.setToken(null)
  expect(await failureOf(apiClient.get('/auth/me'))).toMatchObject({ status: 401 })
})

test.each([
  ['as it is', '"发票\u202Efdp.exe"'],
  ['escaped', String.raw`"发票\u202Efdp.exe"`],
])('characters that reverse text are removed from responses: the character %s', async (_, name) => {
  answers.push(new Response(`{"files":[${name}]}`))
  expect(await apiClient.get('/files')).toEqual({ files: ['发票fdp.exe'] })
})

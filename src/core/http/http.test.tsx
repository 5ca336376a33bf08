import { GroupsApi } from '@/services/GroupsApi'
import { createTestServer } from '../../../server/testServer'
import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { apiClient } from './apiClient'
import { ApiError } from './ApiError'
import { classifyError, isTokenExpired } from './classifyError'
import { createStreamGenerator, type StreamEvent } from './eventStream'
import { setGlobalErrorHandler } from './httpCore'
import { pathSegment } from './pathSegment'
import { typedApiClient, unwrapData } from './typedApiClient'

const answers: (Response | Error)[] = []
const requests: { url: string; init: RequestInit }[] = []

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
})
afterEach(() => {
  networkStatusMonitor.reset()
  setGlobalErrorHandler(null)
  vi.useRealTimers()
})

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => undefined,
    (failure: unknown) => failure,
  )

test('offline nothing leaves the device, but the typed client still sends', async () => {
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValueOnce(false)
  expect(await failureOf(apiClient.get('/diaries'))).toMatchObject({
    message: '网络不可用',
    status: 0,
    code: 'OFFLINE',
  })
  expect(requests).toHaveLength(0)
  await typedApiClient.GET('/diaries')
  expect(requests).toHaveLength(1)
})

test.each([
  [
    json({ error: { message: '已存在', code: 'DUPLICATE' } }, 409),
    { message: '已存在', status: 409, code: 'DUPLICATE' },
  ],
  [json({ message: '已存在', code: 'DUPLICATE' }, 409), { message: '已存在', code: 'DUPLICATE' }],
  [new Response('<html>', { status: 409 }), { message: 'HTTP error! status: 409', code: undefined }],
  [new Response('<html>'), { message: '响应解析失败', status: 200, code: 'INVALID_RESPONSE' }],
])('answer %#: the caller hears what happened', async (answer, error) => {
  const heard = vi.fn()
  setGlobalErrorHandler(heard)
  answers.push(answer)
  expect(await failureOf(apiClient.get('/diaries'))).toMatchObject(error)
  expect(heard).toHaveBeenCalledTimes(answer.ok ? 0 : 1)
})

test('a server that says nothing for a minute is given up', async () => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'fetch',
    (_: string, { signal }: RequestInit) =>
      new Promise((_resolve, reject) => signal!.addEventListener('abort', () => reject(signal!.reason as Error))),
  )
  const failures = Promise.all([failureOf(apiClient.get('/slow')), failureOf(typedApiClient.GET('/slow'))])
  await vi.advanceTimersByTimeAsync(60_000)
  for (const failure of await failures)
    expect(failure).toMatchObject({ message: '请求超时，请检查网络连接', status: 408, code: undefined })
})

test('what is not set does not travel', async () => {
  await apiClient.get('/a', { limit: 5, since: null, q: '早 安' })
  await apiClient.get('/a', { since: undefined })
  await typedApiClient.GET('/projects/{id}', {
    params: { path: { id: 'a b' }, query: { ids: [1, 2], none: [], q: '早 安' } },
  })
  answers.push(new Response(null, { status: 204 }))
  expect(await apiClient.delete('/a')).toBeUndefined()
  expect(requests.map(({ url }) => url.replace(/.*\/api/, ''))).toEqual([
    '/a?limit=5&q=%E6%97%A9+%E5%AE%89',
    '/a',
    '/projects/a%20b?ids=1&ids=2&q=%E6%97%A9%20%E5%AE%89',
    '/a',
  ])
})

test('an answer without data is a failure where data was asked for', async () => {
  answers.push(new Response(null, { status: 204 }))
  expect(await failureOf(typedApiClient.GET('/a').then(unwrapData))).toMatchObject({
    message: '响应体为空（HTTP 204）',
  })
})

test.each(['', '.', '..'])('the id %j never reaches a path', (id) => {
  expect(() => pathSegment(id)).toThrow(ApiError)
  expect(pathSegment('trash/empty')).toBe('trash%2Fempty')
})

const tokenUntil = (seconds: number) => `x.${btoa(JSON.stringify({ exp: Math.floor(Date.now() / 1000) + seconds }))}.y`

test.each([
  [new ApiError('', 401, '', 'token_revoked'), undefined, 'revoked'],
  [new ApiError('', 401), tokenUntil(60), 'transient-auth'],
  [new ApiError('', 401), tokenUntil(-60), 'expired'],
  [new ApiError('', 401), undefined, 'expired'],
  [new ApiError('', 403), undefined, 'forbidden'],
  [new ApiError('', 404), undefined, 'business'],
  [new ApiError('', 408), undefined, 'transport'],
  [new ApiError('', 429), undefined, 'gateway'],
  [new ApiError('', 0, '', 'ABORTED'), undefined, 'business'],
  [new ApiError('', 0, '', 'OFFLINE'), undefined, 'transport'],
  [new TypeError('Failed to fetch'), undefined, 'transport'],
  [new TypeError('x is not a function'), undefined, 'business'],
  [new SyntaxError(), undefined, 'malformed'],
])('%o is %s', (failure, token, kind) => {
  expect(classifyError(failure, token)).toBe(kind)
  expect(isTokenExpired('no token')).toBe(true)
})

const stream = (...pieces: string[]) =>
  new Response(
    new ReadableStream({
      start(controller) {
        pieces.forEach((piece) => controller.enqueue(new TextEncoder().encode(piece)))
        controller.close()
      },
    }),
  )

test('events stay whole however the network cuts them', async () => {
  answers.push(
    stream(
      'event: ai_failed\n',
      'data: 坏了\n\ndata: ok\n',
      'data: {"type":"content","da',
      'ta":"你好"}\ndata:\ndata: {"type":"cut"',
    ),
  )
  const events: StreamEvent[] = []
  for await (const event of createStreamGenerator('/s', new URLSearchParams())) events.push(event)
  expect(events).toEqual([
    { type: 'ai_failed', data: { message: '坏了' } },
    { type: 'error', data: { message: 'ok' } },
    { type: 'content', data: '你好' },
  ])
})

test('a group stream comes back ever more slowly, and never after a refused login', async () => {
  vi.useFakeTimers()
  const started: number[] = []
  let status = 500
  vi.stubGlobal('fetch', async () => {
    started.push(Date.now())
    return new Response('', { status })
  })
  const begin = Date.now()
  const stop = GroupsApi.subscribe('g', { onEvent: () => undefined })
  await vi.advanceTimersByTimeAsync(95_000)
  expect(started.map((time) => (time - begin) / 1000)).toEqual([0, 1, 3, 7, 15, 31, 61, 91])
  status = 401
  await vi.advanceTimersByTimeAsync(60_000)
  expect(started).toHaveLength(9)
  stop()
})

test('the local server talks the same way', async () => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => server.fetch(url, init))
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  expect(await apiClient.get('/auth/me')).toMatchObject({ id: user.id })
  apiClient.setToken(null)
  expect(await failureOf(apiClient.get('/auth/me'))).toMatchObject({ status: 401 })
})

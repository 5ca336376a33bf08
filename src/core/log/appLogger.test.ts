import { appLogger } from './appLogger'
import { isAbortLikeError, isTransientNetworkError } from './networkFailures'
import { htmlToPlainText, truncateText } from './plainText'

interface Batch {
  logs: { message: string; metadata?: Record<string, unknown> }[]
}

const sent: Batch[] = []
let answer: () => Promise<Response>

beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  answer = async () => new Response()
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (!url.endsWith('/logs/report')) throw new TypeError('Failed to fetch')
    const result = await answer()
    sent.push(JSON.parse(init.body as string) as Batch)
    return result
  })
  await appLogger.flush()
  sent.length = 0
  appLogger.start()
})

afterEach(async () => {
  await appLogger.destroy()
  vi.useRealTimers()
})

const log = (count: number) => {
  for (let at = 0; at < count; at++) appLogger.info(`[Test] ${at}`)
}

test('the 50th entry leaves at once, 49 wait for the clock', async () => {
  log(49)
  await vi.advanceTimersByTimeAsync(9_999)
  expect(sent).toHaveLength(0)
  await vi.advanceTimersByTimeAsync(1)
  expect(sent[0]!.logs).toHaveLength(49)
  log(50)
  await vi.advanceTimersByTimeAsync(0)
  expect(sent[1]!.logs).toHaveLength(50)
})

test('a batch that found no server goes first next time, one that was refused does not return', async () => {
  answer = async () => Promise.reject(new TypeError('Failed to fetch'))
  appLogger.info('first')
  await appLogger.flush()
  answer = async () => new Response(null, { status: 500 })
  appLogger.info('second')
  await appLogger.flush()
  await appLogger.flush()
  expect(sent.map(({ logs }) => logs.map(({ message }) => message))).toEqual([['first', 'second']])
})

test('a record that cannot be written loses its details, not its neighbours', async () => {
  const circle: Record<string, unknown> = {}
  circle.self = circle
  appLogger.info('round', circle)
  appLogger.info('after')
  await appLogger.flush()
  expect(sent[0]!.logs.map(({ message }) => message)).toEqual(['round', 'after'])
})

test('batches stay below what a closing page may send', async () => {
  for (let at = 0; at < 10; at++) appLogger.info('long', { text: '汐'.repeat(5_000) })
  await appLogger.flush()
  expect(sent.length).toBeGreaterThan(1)
  expect(Math.max(...sent.map((batch) => new TextEncoder().encode(JSON.stringify(batch)).length))).toBeLessThan(65_536)
  expect(sent.flatMap(({ logs }) => logs)).toHaveLength(10)
})

test('no code, token or signature leaves the device in a log', async () => {
  appLogger.error('[HTTP] GET /wechat/login?code=c0de&isWeb=true', {
    endpoint: '/wechat/login?isWeb=true&state=st4te&wechatInfo=%7Bprofile%7D',
    url: 'https://files.example/a.webp?Expires=1&OSSAccessKeyId=k3y&Signature=s1gn%2F',
    header: 'Bearer t0ken.t0ken',
  })
  await appLogger.flush()
  const text = JSON.stringify(sent)
  expect(text).not.toMatch(/c0de|st4te|profile|k3y|s1gn|t0ken/)
  expect(text).toContain('isWeb=true')
})

test.each([
  [new DOMException('', 'AbortError'), true, true],
  ['net::ERR_FAILED', false, true],
  [new TypeError('Failed to fetch'), false, true],
  [new Error('请求超时，请检查网络连接'), false, true],
  [new Error('坏了'), false, false],
  [undefined, false, false],
])('%s: stopped %s, the link %s', (failure, abort, transient) => {
  expect([isAbortLikeError(failure), isTransientNetworkError(failure)]).toEqual([abort, transient])
})

test('texts are cut between characters', () => {
  expect(truncateText('😀😀😀', 2)).toBe('😀😀…')
  expect(truncateText('😀😀😀', 3)).toBe('😀😀😀')
  expect(htmlToPlainText('<p>' + '字'.repeat(200) + '</p>')).toHaveLength(150)
})

/*
 * Runs the shared logger against a stubbed `fetch` and a fake clock, and checks what reaches the
 * server and the console. `answer` decides how the next report request ends, and requests that got
 * a response are recorded in `sent`, with status 500 too. The hooks start the logger before a test
 * and stop it afterwards, since its buffer and timer outlive a single test. The last two tests
 * call the error classifiers and the text helpers directly.
 */
import { htmlToPlainText, truncateText } from '../text/plainText'
import { appLogger } from './appLogger'
import { isAbortLikeError, isTransientNetworkError } from './networkFailures'
import { traceContext } from './traceContext'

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
    // Other requests fail, among them the one for `version.json`, so the batches carry no app
    // version.
    if (!url.endsWith('/logs/report')) throw new TypeError('Failed to fetch')
    const result = await answer()
    sent.push(JSON.parse(init.body as string) as Batch)
    return result
  })
  // Empties the buffer of entries left by an earlier test. It has to come after the stub is set,
  // and `sent` is cleared only then.
  await appLogger.flush()
  sent.length = 0
  appLogger.start()
})

afterEach(async () => {
  // Clears the interval while the fake clock is still installed. The next `start` then creates a
  // new one, because it keeps a timer that is still set.
  await appLogger.destroy()
  vi.useRealTimers()
})

const log = (count: number) => {
  for (let at = 0; at < count; at++) appLogger.info(`[Test] ${at}`)
}

test('50 entries are sent at once, 49 after ten seconds', async () => {
  log(49)
  await vi.advanceTimersByTimeAsync(9_999)
  expect(sent).toHaveLength(0)
  await vi.advanceTimersByTimeAsync(1)
  expect(sent[0]!.logs).toHaveLength(49)
  log(50)
  // `log` doesn't wait for the flush it starts at the 50th entry. Advancing by 0 ms lets its
  // promises settle without reaching the interval.
  await vi.advanceTimersByTimeAsync(0)
  expect(sent[1]!.logs).toHaveLength(50)
})

// The rejected request puts 'first' back into the buffer. A 500 is still a response, so both
// entries count as sent and the third flush has nothing to send.
test('a batch without a response is sent first next time, one that the server refused is dropped', async () => {
  answer = async () => Promise.reject(new TypeError('Failed to fetch'))
  appLogger.info('first')
  await appLogger.flush()
  answer = async () => new Response(null, { status: 500 })
  appLogger.info('second')
  await appLogger.flush()
  await appLogger.flush()
  expect(sent.map(({ logs }) => logs.map(({ message }) => message))).toEqual([['first', 'second']])
})

// The circle makes serializing throw, so its metadata are dropped. The long URL is cut to 1,000
// characters and its tag survives. The list has no text to cut and stays above 60,000 bytes, so
// its metadata are dropped as well.
test('an entry that can not be serialized loses its metadata, and the others are sent unchanged', async () => {
  const circle: Record<string, unknown> = {}
  circle.self = circle
  appLogger.info('round', circle)
  appLogger.info('huge', { url: `data:image/png;base64,${'A'.repeat(100_000)}`, tag: 'IMG' })
  appLogger.info('wide', { list: Array.from({ length: 100_000 }, () => 1) })
  appLogger.info('after')
  await appLogger.flush()
  const logs = sent.flatMap((batch) => batch.logs)
  expect(logs.map(({ message }) => message)).toEqual(['round', 'huge', 'wide', 'after'])
  expect(logs[1]!.metadata).toMatchObject({ tag: 'IMG' })
  expect(JSON.stringify(logs).length).toBeLessThan(3_000)
})

test('batches stay below the limit for requests of a closing page', async () => {
  // Each character takes 3 bytes in UTF-8, so an entry has a little over 15,000 bytes and only
  // three fit into 60,000. Counted in characters, all ten would seem to fit into one batch.
  for (let at = 0; at < 10; at++) appLogger.info('long', { text: '汐'.repeat(5_000) })
  await appLogger.flush()
  expect(sent.length).toBeGreaterThan(1)
  expect(Math.max(...sent.map((batch) => new TextEncoder().encode(JSON.stringify(batch)).length))).toBeLessThan(65_536)
  expect(sent.flatMap(({ logs }) => logs)).toHaveLength(10)
})

test('no code, token or signature gets into a log or the console', async () => {
  appLogger.error('[HTTP] GET /wechat/login?code=s3cret&isWeb=true', {
    endpoint: '/wechat/login?isWeb=true&state=s3cret&wechatInfo=%7Bs3cret%26s3cret%7D',
    url: 'https://files.example/a.webp?Expires=1&OSSAccessKeyId=s3cret&Signature=s3cret%2F',
    html: '<img src="https://files.example/b.webp?w=1&amp;x-oss-security-token=s3cret" class="cover">',
    route: '/login?next=%2Fbind%3Fcode%3Ds3cret%26tab%3D2',
    share: '/public/messages/s3cret?page=1',
    header: 'Bearer s3cret.s3cret',
    body: '{"username":"lan","password":"s3cret"}',
    reason: 'eyJhbGciOi.s3cret.s3cret is too old',
    session: { token: 's3cret', wechatInfo: { openid: 's3cret' }, code: 'EXPIRED', hasToken: true },
  })
  await appLogger.flush()
  const [{ metadata } = {}] = sent[0]!.logs
  expect(JSON.stringify([sent, vi.mocked(console.error).mock.calls])).not.toContain('s3cret')
  // Masking must leave the rest readable. The encoded `%26` ends the secret inside `next`, so
  // `tab` is kept. As keys of an object, `code` is harmless, and `hasToken` is kept because its
  // value is a boolean.
  expect(metadata).toMatchObject({
    endpoint: '/wechat/login?isWeb=true&state=***&wechatInfo=***',
    html: '<img src="https://files.example/b.webp?w=1&amp;x-oss-security-token=***" class="cover">',
    route: '/login?next=%2Fbind%3Fcode%3D***%26tab%3D2',
    session: { code: 'EXPIRED', hasToken: true },
  })
})

test('only warnings and errors are printed, with the start of their trace id', () => {
  vi.setSystemTime(new Date('2026-03-05T01:07:03.004Z'))
  traceContext.setContext({ traceId: null })
  appLogger.info('quiet')
  // A lost connection is logged at debug level, so this call prints nothing. The same message with
  // another error is printed.
  appLogger.warnUnlessTransient('[Sync] 拉取失败', new TypeError('Failed to fetch'))
  appLogger.warnUnlessTransient('[Sync] 拉取失败', new Error('坏了'))
  traceContext.setContext({ traceId: '0123456789abcdef' })
  appLogger.warn('later')
  expect(vi.mocked(console.warn).mock.calls).toEqual([
    ['[2026-03-05T01:07:03.004Z] [WARN] [Sync] 拉取失败', { error: 'Error: 坏了' }],
    ['[2026-03-05T01:07:03.004Z] [WARN] [01234567] later', ''],
  ])
})

// A cancelled request counts as transient too, so the first row is true twice. It is recognised by
// its name alone, as its message is empty.
test.each([
  [new DOMException('', 'AbortError'), true, true],
  ['net::ERR_FAILED', false, true],
  [new TypeError('Failed to fetch'), false, true],
  [new Error('请求超时，请检查网络连接'), false, true],
  [new Error('网络不可用'), false, true],
  [new Error('坏了'), false, false],
  [undefined, false, false],
])('%s: cancelled %s, caused by the connection %s', (failure, abort, transient) => {
  expect([isAbortLikeError(failure), isTransientNetworkError(failure)]).toEqual([abort, transient])
})

// Each emoji is two UTF-16 units, so cutting by string index could split one. The ellipsis is
// added only if something was cut.
test('texts are cut between characters', () => {
  expect(truncateText('😀😀😀', 2)).toBe('😀😀…')
  expect(truncateText('😀😀😀', 3)).toBe('😀😀😀')
  expect(htmlToPlainText('<p>' + '字'.repeat(200) + '</p>')).toHaveLength(150)
})

import { createTestServer } from '../testServer.ts'
import { accountsOf } from './accounts.ts'

function start() {
  const server = createTestServer()
  const printed: string[] = []
  server.world.print = (line) => printed.push(line)
  const call = async (method: string, path: string, body?: object, token = '', trace = '') => {
    const response = await server.fetch(`/api${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'X-Trace-Id': trace },
      body: body && JSON.stringify(body),
    })
    return { status: response.status, data: await response.json() }
  }
  const codeFor = async (phone: string) => {
    await call('POST', '/sms/send', { phone })
    return /\d{6}/.exec(printed.at(-1)!)![0]
  }
  /** The code that WeChat adds to the address when it sends the user back to the app. */
  const askWechat = async (person: string) => {
    const { url } = (await call('GET', '/wechat/auth?redirectUri=http://127.0.0.1/login')).data
    const body = new URLSearchParams({ nickname: '阿海' })
    const answer = await server.fetch(url, { method: 'POST', body, headers: { Cookie: `wechat-stand-in=${person}` } })
    return new URL(answer.headers.get('Location')!).searchParams.get('code')
  }
  return { server, call, codeFor, askWechat }
}

test('an SMS code signs in once', async () => {
  const { call, codeFor } = start()
  const phone = '13800000009'
  const code = await codeFor(phone)
  expect((await call('POST', '/sms/send', { phone })).data.error.message).toMatch(/^请等待 \d+ 秒$/)
  expect((await call('POST', '/auth/sms/login', { phone, code })).data.user).toMatchObject({ phone })
  expect((await call('POST', '/auth/sms/login', { phone, code })).status).toBe(400)
})

test('after five wrong tries no code works, and a new one is sent only once the last has expired', async () => {
  const { call, codeFor } = start()
  const phone = '13800000008'
  const guess = async (code: string) => (await call('POST', '/auth/sms/login', { phone, code })).status
  const ask = async () => (await call('POST', '/sms/send', { phone })).status
  vi.useFakeTimers({ toFake: ['Date'] })
  await codeFor(phone)
  for (let tries = 0; tries < 4; tries++) await guess('wrong')
  vi.advanceTimersByTime(60_000)
  const right = await codeFor(phone)
  await guess('wrong')
  expect(await guess(right)).toBe(400)
  vi.advanceTimersByTime(299_000)
  expect(await ask()).toBe(429)
  vi.advanceTimersByTime(1000)
  expect(await guess(await codeFor(phone))).toBe(200)
  vi.useRealTimers()
})

test.each([5000, -60_000])(
  'after signing out the token is refused as revoked, also when the clock has moved by %d ms',
  async (later) => {
    const { server, call } = start()
    const { token } = await server.signIn()
    await call('POST', '/auth/logout', undefined, token)
    vi.useFakeTimers({ now: Date.now() + later, toFake: ['Date'] })
    expect((await call('GET', '/auth/me', undefined, token)).data.error.code).toBe('TOKEN_REVOKED')
    vi.useRealTimers()
  },
)

test('WeChat redirects with a code and the state, and its ticket works once', async () => {
  const { server, call, codeFor } = start()
  const redirectUri = 'http://127.0.0.1:4300/auth/wechat/callback'
  for (const other of ['https://example.com/login', 'http://127.0.0.1:4300/pages?token=a-strangers'])
    expect((await call('GET', `/wechat/web-auth?redirectUri=${other}`)).status).toBe(400)
  const { url } = (await call('GET', `/wechat/web-auth?redirectUri=${encodeURIComponent(redirectUri)}`)).data
  const form = new FormData()
  form.append('nickname', '阿海')
  const back = new URL((await server.fetch(url, { method: 'POST', body: form })).headers.get('Location')!)
  expect(back.searchParams.get('state')).toBe(new URL(url).searchParams.get('state'))

  const { wechatInfo } = (await call('GET', `/wechat/login?code=${back.searchParams.get('code')}`)).data
  const phone = '13800000007'
  const bound = await call('POST', '/wechat/bind-phone', { ...wechatInfo, phone, code: await codeFor(phone) })
  expect(bound.data.user).toMatchObject({ phone, wechatNickname: '阿海' })
  const again = { ...wechatInfo, phone: '13800000006', code: await codeFor('13800000006') }
  expect((await call('POST', '/wechat/bind-phone', again)).status).toBe(400)
})

test('a WeChat user without a phone number signs in with any free one, and no second account is created', async () => {
  const { server, call, codeFor, askWechat } = start()
  const { token, user } = await server.signIn('13800000001')
  const other = await server.signIn('13800000002')
  await call('POST', '/auth/bind-wechat', { code: await askWechat('one') }, token)
  await call('DELETE', '/auth/unbind-phone', undefined, token)
  const { wechatInfo } = (await call('GET', `/wechat/login?code=${await askWechat('one')}`)).data
  const bind = async (phone: string, code: string, inviteCode?: string) =>
    call('POST', '/wechat/bind-phone', { ...wechatInfo, phone, code, inviteCode })

  const taken = await bind('13800000002', await codeFor('13800000002'))
  expect([taken.status, taken.data.error.message]).toEqual([409, '该手机号属于其他账号'])
  const code = await codeFor('13800000003')
  expect((await bind('13800000003', code, 'GONE')).data.error.message).toBe('邀请码不存在')
  expect((await bind('13800000003', code)).data.user).toMatchObject({ id: user.id, phone: '13800000003' })
  expect(accountsOf(server.world).all()).toHaveLength(2)
  expect(server.account(other.user.id)!.phone).toBe('13800000002')
})

test('a sign-in that the browser repeats because the response was lost still succeeds', async () => {
  const { server, call, codeFor, askWechat } = start()
  const sendTwice = async (method: string, path: string, body?: object, token?: string) => {
    const send = () => call(method, path, body, token, path)
    server.fail({ path: path.split('?')[0]!, drop: true, applied: true, times: 1 })
    await expect(send()).rejects.toThrow(TypeError)
    return (await send()).data
  }
  const phone = '13800000003'
  const { token } = await sendTwice('POST', '/auth/sms/login', { phone, code: await codeFor(phone) })
  const { user: other } = await sendTwice('POST', '/auth/register', { username: '林晚', password: 'Abcdefg1' })
  expect(other.username).toBe('林晚')
  const { wechatInfo } = await sendTwice('GET', `/wechat/login?code=${await askWechat('one')}`)
  const account = { username: '林晚', password: 'Abcdefg1', ...wechatInfo }
  expect((await sendTwice('POST', '/wechat/login-and-bind', account)).user.wechatNickname).toBe('阿海')
  const bound = await sendTwice('POST', '/auth/bind-wechat', { code: await askWechat('two') }, token)
  expect(bound).toMatchObject({ phone, wechatNickname: '阿海' })
  // Repeated requests have the same trace id and get the first response again. But a request with another code isn't a
  // repetition, and must not sign anyone in.
  expect((await call('POST', '/auth/sms/login', { phone, code: '1' }, '', '/auth/sms/login')).status).toBe(400)
})

test('a clock that is set back by an hour locks nobody out', async () => {
  const { server, call, codeFor } = start()
  const phone = '13800000003'
  const { token } = await server.signIn(phone)
  await call('PUT', '/auth/password', { newPassword: 'right one' }, token)
  const logIn = (password: string) => call('POST', '/auth/login', { username: phone, password })
  for (let tries = 0; tries < 10; tries++) await logIn('wrong')
  await codeFor(phone)
  vi.useFakeTimers({ now: Date.now() - 3600_000, toFake: ['Date'] })
  try {
    expect((await call('GET', '/auth/me', undefined, token)).status).toBe(200)
    expect((await logIn('right one')).status).toBe(200)
    expect((await call('POST', '/auth/sms/login', { phone, code: await codeFor(phone) })).status).toBe(200)
  } finally {
    vi.useRealTimers()
  }
})

test('a phone number cannot be a user name, and passwords cannot be tried without limit', async () => {
  const { server, call } = start()
  const phone = '13800000005'
  const { token } = await server.signIn(phone)
  const password = 'right one'
  await call('PUT', '/auth/password', { newPassword: password }, token)
  for (const username of [phone, '13800000004'])
    expect((await call('POST', '/auth/register', { username, password })).status).toBe(400)
  // A user name can't be a phone number, not even the user's own: after a change of the number, it may belong to
  // somebody else.
  expect((await call('PUT', '/auth/username', { username: phone }, token)).status).toBe(400)

  const logIn = async (tried: string) =>
    (await call('POST', '/auth/login', { username: phone, password: tried })).status
  expect(await logIn(password)).toBe(200)
  // The limit holds for parallel requests too.
  const wrong = await Promise.all(Array.from({ length: 12 }, () => logIn('wrong')))
  expect(wrong.filter((status) => status === 401)).toHaveLength(10)
  expect(await logIn(password)).toBe(429)
  vi.useFakeTimers({ now: Date.now() + 16 * 60_000, toFake: ['Date'] })
  expect(await logIn(password)).toBe(200)
  vi.useRealTimers()
})

test('the first password keeps all sessions, a changed one ends the others', async () => {
  const server = createTestServer()
  const [here, there] = [await server.signIn(), await server.signIn()]
  const ask = async (token: string, body?: object) => {
    const path = body ? 'password' : 'me'
    const headers = { Authorization: `Bearer ${token}` }
    const method = body ? 'PUT' : 'GET'
    return (await server.fetch(`http://x/api/auth/${path}`, { method, headers, body: JSON.stringify(body) })).status
  }
  await ask(here.token, { newPassword: 'Abcdefg1' })
  expect(await ask(there.token)).toBe(200)
  await ask(here.token, { currentPassword: 'Abcdefg1', newPassword: 'Abcdefg2' })
  expect([await ask(here.token), await ask(there.token)]).toEqual([200, 401])
})

test('a password change that the browser repeats because the response was lost still succeeds', async () => {
  const server = createTestServer()
  const { token } = await server.signIn()
  const change = (trace: string, currentPassword: string, newPassword: string) =>
    server.fetch('http://x/api/auth/password', {
      method: 'PUT',
      headers: { Authorization: `Bearer ${token}`, 'X-Trace-Id': trace },
      body: JSON.stringify({ currentPassword, newPassword }),
    })
  await change('one', '', 'Abcdefg1')
  server.fail({ path: '/auth/password', drop: true, applied: true, times: 1 })
  await expect(change('two', 'Abcdefg1', 'Abcdefg2')).rejects.toThrow(TypeError)
  expect((await change('two', 'Abcdefg1', 'Abcdefg2')).status).toBe(200)
  expect((await change('three', 'Abcdefg1', 'Abcdefg2')).status).toBe(400)
})

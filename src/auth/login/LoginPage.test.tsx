import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { createTestServer } from '../../../server/testServer'
import { AuthProvider } from '../AuthProvider'
import { useAuth } from '../useAuth'
import { createOAuthState } from '../wechat/oauthState'
import { errorRoute } from '../wechat/returnedError'
import { LoginPage } from './LoginPage'
import { safeNextPath } from './safeNextPath'

const server = createTestServer()
const PHONE = '13800002046'
let printed = ''
const requests = vi.fn()
const sentTo = (path: string) => requests.mock.calls.filter(([url]) => String(url).includes(path))

/** As in the app, the page is mounted again after a sign-in. */
const GuardedPage = () => <LoginPage key={useAuth().user?.id} />

function open(address: string) {
  history.replaceState(null, '', address)
  return render(
    <AuthProvider>
      <GuardedPage />
    </AuthProvider>,
  )
}
const type = (field: HTMLElement, value: string) => fireEvent.change(field, { target: { value } })
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
const firstCell = () => screen.getByLabelText('第 1 位')
const shownCode = () => screen.getAllByLabelText(/^第 . 位$/).map((cell) => (cell as HTMLInputElement).value)
const address = () => location.pathname + location.search + location.hash

beforeAll(() => {
  appLogger.enableConsoleLog = false
})
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  apiClient.setToken(null)
  requests.mockReset().mockImplementation((input, init) => server.fetch(input, init))
  vi.stubGlobal('fetch', requests)
  server.world.print = (line: string) => (printed = line)
})
afterEach(() => server.dispose())

test.each([
  [null, '/'],
  ['//evil', '/'],
  ['/\\evil', '/'],
  ['/.//evil/x', '/'],
  ['tel:1', '/'],
  ['/login?x=1', '/'],
  ['/./login', '/'],
  ['/chat?sessionId=chat#m', '/#m'],
  ['/diaries?id=3', '/diaries?id=3'],
])('after a sign-in, "next=%s" leads to %s', (next, path) => expect(safeNextPath(next)).toBe(path))

test('digits are not reformatted while an input method is composing them', () => {
  open('/login')
  const compose = (field: HTMLElement, text: string) => {
    fireEvent.compositionStart(field)
    fireEvent.input(field, { target: { value: text }, isComposing: true })
    expect(field).toHaveProperty('value', text)
    fireEvent.compositionEnd(field)
  }
  const phone = screen.getByPlaceholderText('输入手机号')
  compose(phone, '１３８００００２０４６')
  expect(phone).toHaveProperty('value', PHONE)
  expect(screen.getByRole('button', { name: '获取验证码' })).toHaveProperty('disabled', false)
  compose(firstCell(), '１')
  expect(shownCode().join('')).toBe('1')
  expect(document.activeElement).toBe(screen.getByLabelText('第 2 位'))
  compose(screen.getByLabelText('第 2 位'), 'er')
  expect(shownCode().join('')).toBe('1')
})

test('a new code can be typed over the old one, even if both have the same digit', () => {
  open('/login')
  type(firstCell(), '482186')
  fireEvent.input(firstCell(), { data: '4', target: { value: '4' } })
  expect(document.activeElement).toBe(screen.getByLabelText('第 2 位'))
})

test('the sign-in asks for consent, and then continues with what was entered', async () => {
  open(`/login?invite=%20ab12%20&next=${encodeURIComponent('/diaries?id=3#top')}`)
  type(screen.getByPlaceholderText('输入手机号'), '+86 １３８-0000 2046')
  press('获取验证码')
  await waitFor(() => expect(printed).toContain(PHONE))
  type(firstCell(), '12345a')
  expect(shownCode().join('')).toBe('')
  const code = /\d{6}/.exec(printed)![0]
  // Chinese keyboards may enter full-width digits.
  type(
    firstCell(),
    code.replace(/\d/g, (digit) => '０１２３４５６７８９'[Number(digit)]!),
  )
  expect(shownCode().join('')).toBe(code)
  expect(document.activeElement).toBe(screen.getByLabelText('第 6 位'))

  press('登录')
  await screen.findByRole('dialog', { name: '用户协议与隐私政策' })
  press('取消')
  press('登录')
  expect(sentTo('/auth/sms/login')).toEqual([])
  requests.mockImplementation(async (input, init) =>
    String(input).includes('/auth/sms/login') ? Response.json(await server.signIn(PHONE)) : server.fetch(input, init),
  )
  press('同意并继续')
  await waitFor(() => expect(address()).toBe('/diaries?id=3#top'))
  expect(JSON.parse(sentTo('/auth/sms/login')[0]![1].body)).toMatchObject({ phone: PHONE, inviteCode: 'AB12' })
  expect(localStorage.getItem('pending_invite_code')).toBeNull()
})

test("the phone number and the server's waiting time for it survive a reload", async () => {
  server.fail({ path: '/sms/send', status: 429, message: '请等待 42 秒' })
  const page = open('/login')
  type(screen.getByPlaceholderText('输入手机号'), PHONE)
  press('获取验证码')
  expect((await screen.findByRole('alert')).textContent).toBe('请等待 42 秒')
  expect(screen.getByText('42秒后重试')).toBeTruthy()
  page.unmount()

  open('/login')
  expect(screen.getByPlaceholderText<HTMLInputElement>('输入手机号').value).toBe(PHONE)
  expect(await screen.findByText(/^4[12]秒后重试$/)).toBeTruthy()
  type(screen.getByPlaceholderText('输入手机号'), '13900000000')
  expect(await screen.findByText('获取验证码')).toBeTruthy()
})

test.each([
  [{ message: '用户名或密码错误，还可再试 2 次' }, '用户名或密码错误'],
  [{ message: '网络不可用' }, '网络连接失败，请检查网络后重试'],
  [{ drop: true }, '网络连接失败，请检查网络后重试'],
  [{ message: '账号已停用' }, '账号已停用'],
])('a password sign-in that fails with %o shows "%s"', async (fault, shown) => {
  server.fail({ path: '/auth/login', status: 400, ...fault })
  open('/login')
  press('密码登录')
  type(screen.getByLabelText('用户名/手机号'), '海')
  type(screen.getByLabelText('密码'), 'secret')
  press('同意用户协议和隐私政策')
  press('登录')
  expect((await screen.findByRole('alert')).textContent).toBe(shown)
})

test('without a connection, the user is not told that the code from the text message is wrong', async () => {
  networkStatusMonitor.holdOffline(true)
  open('/login')
  type(screen.getByPlaceholderText('输入手机号'), PHONE)
  type(firstCell(), '123456')
  press('同意用户协议和隐私政策')
  press('登录')
  expect((await screen.findByRole('alert')).textContent).toBe('网络连接失败，请检查网络后重试')
  networkStatusMonitor.holdOffline(false)
})

test('a WeChat code is accepted only with the state that this tab has sent, and only once', async () => {
  const page = open('/login?code=foreign&state=guessed')
  expect((await screen.findByRole('alert')).textContent).toBe('授权失败，请重试')
  expect(sentTo('/wechat/login')).toEqual([])
  page.unmount()

  requests.mockImplementation(async (input, init) =>
    String(input).includes('/wechat/login')
      ? Response.json({ needBindPhone: true, wechatInfo: { nickname: '100%', ticket: 't' } })
      : server.fetch(input, init),
  )
  open(`/login?code=own&state=${createOAuthState()}`)
  await waitFor(() => expect(location.pathname).toBe('/bind-phone'))
  expect(JSON.parse(new URLSearchParams(location.search).get('wechatInfo')!)).toMatchObject({ nickname: '100%' })
  expect(sentTo('/wechat/login')).toHaveLength(1)
})

test('an error text in the URL is shown only if the app has put it there', async () => {
  const page = open(`/login?error=${encodeURIComponent('账号异常，请致电 400-000-0000')}`)
  expect((await screen.findByRole('alert')).textContent).toBe('授权失败，请重试')
  page.unmount()
  open(errorRoute('/login', '微信授权已失效，请重试'))
  expect((await screen.findByRole('alert')).textContent).toBe('微信授权已失效，请重试')
})

test('a wrong invitation code is reported and deleted, so that the next attempt succeeds without it', async () => {
  open('/login?invite=nosuch1')
  type(screen.getByPlaceholderText('输入手机号'), PHONE)
  press('获取验证码')
  expect(document.activeElement).toBe(firstCell())
  await waitFor(() => expect(printed).toContain(PHONE))
  type(firstCell(), /\d{6}/.exec(printed)![0])
  press('同意用户协议和隐私政策')
  press('登录')
  // At first, the alert says that no new code can be sent, because an earlier test has just requested one.
  await waitFor(() => expect(screen.getByRole('alert').textContent).toContain('邀请码不存在'))
  press('登录')
  await waitFor(() => expect(address()).toBe('/'))
})

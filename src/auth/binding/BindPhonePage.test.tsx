import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { createTestServer } from '../../../server/testServer'
import { AuthProvider } from '../AuthProvider'
import { readAuthSession, saveAuthSession } from '../sessionRecord'
import { handOffToBinding } from '../wechat/bindingHandOff'
import { BindPhonePage } from './BindPhonePage'

const server = createTestServer()
const requests = vi.fn()
const sentTo = (path: string) => requests.mock.calls.filter(([url]) => String(url).includes(path))

function open(address: string) {
  history.replaceState(null, '', address)
  return render(
    <AuthProvider>
      <BindPhonePage />
    </AuthProvider>,
  )
}
const type = (field: HTMLElement, value: string) => fireEvent.change(field, { target: { value } })
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
const typePhone = () => {
  type(screen.getByPlaceholderText('输入手机号'), '13800002046')
  type(screen.getByLabelText('第 1 位'), '123456')
}

beforeAll(() => {
  appLogger.enableConsoleLog = false
})
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  apiClient.setToken(null)
  requests.mockReset().mockImplementation((input, init) => server.fetch(input, init))
  vi.stubGlobal('fetch', requests)
})
afterEach(() => server.dispose())

test('if the phone already has an account, its password is required, and WeChat is bound to that account', async () => {
  server.fail({ path: '/wechat/bind-phone', status: 409, message: '该手机号已注册' })
  open(handOffToBinding({ needBindPhone: true, wechatInfo: { nickname: '100%', ticket: 't1' } })!)
  expect(screen.getByRole('heading', { name: '100%' })).toBeTruthy()
  typePhone()
  press('完成绑定')
  expect((await screen.findByRole('alert')).textContent).toBe('此手机号已注册，请使用"登录并绑定"功能')

  const account = await server.signIn()
  requests.mockImplementation(async () => Response.json(account))
  type(screen.getByLabelText('用户名/手机号'), '海')
  type(screen.getByLabelText('密码'), 'secret')
  press('登录并绑定')
  await waitFor(() => expect(location.pathname).toBe('/'))
  expect(JSON.parse(sentTo('/wechat/login-and-bind')[0]![1].body)).toMatchObject({ username: '海', ticket: 't1' })
  expect(readAuthSession()?.user.id).toBe(account.user.id)
})

test("somebody else's WeChat profile in a link is not bound to any account", async () => {
  open(`/bind-phone?wechatInfo=${encodeURIComponent('{"ticket":"theirs"}')}`)
  typePhone()
  press('完成绑定')
  expect((await screen.findByRole('alert')).textContent).toBe('微信信息无效，请重新登录')
  expect(requests).not.toHaveBeenCalled()
})

test('backspace in an empty cell deletes the digit before it', () => {
  open(handOffToBinding({ needBindPhone: true, wechatInfo: { ticket: 't' } })!)
  type(screen.getByLabelText('第 1 位'), '12')
  fireEvent.keyDown(screen.getByLabelText('第 3 位'), { key: 'Backspace' })
  const second = screen.getByLabelText<HTMLInputElement>('第 2 位')
  expect([second.value, document.activeElement]).toEqual(['', second])
})

test('a signed-in user without a phone binds one and stays signed in', async () => {
  const { token, user } = await server.signIn()
  saveAuthSession(token, { ...user, phone: null })
  server.fail({ path: '/auth/me', drop: true })
  requests.mockImplementation((input, init) =>
    String(input).includes('/auth/bind-phone') ? Promise.resolve(Response.json(user)) : server.fetch(input, init),
  )
  open('/bind-phone')
  expect(screen.getByText('为了账号安全，请绑定手机号')).toBeTruthy()
  typePhone()
  press('完成绑定')
  await waitFor(() => expect(location.pathname).toBe('/'))
  expect(localStorage.getItem('token')).toBe(token)
})

import { act, fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react'
import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { clearAllData, db } from '@/localdata/db'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { setAssistantName, useAssistantNameStore } from '@/services/assistantName'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { sendAssistantSettings } from '@/services/assistantSettingsRecord'
import { UsersApi } from '@/services/UsersApi'
import { createTestServer } from '../../../server/testServer'
import { AssistantSettingsPage } from './AssistantSettingsPage'
import { changeSettings, useSettingsEdits } from './data/settingsEdits'
import { useAssistantSettings } from './data/useAssistantSettings'

const server = createTestServer()
const requests: string[] = []
let userId = ''
let phone = 13900000000

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  history.replaceState(null, '', '/assistant-settings')
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) => {
    const { method = 'GET', body } = init ?? {}
    if (method === 'PATCH') requests.push(body as string)
    return server.fetch(input, init)
  })
  const { token, user } = await server.signIn(String(phone++))
  userId = user.id
  localStorage.setItem('userId', userId)
  apiClient.setToken(token)
  await clearAllData()
  await invalidateLocalFirst(['assistant-settings'])
  requests.length = 0
})
afterEach(() => {
  clearAtSessionEnd('traces')
  server.dispose()
  vi.restoreAllMocks()
})

const goOffline = () => vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
const atServer = () => server.records<AssistantSettings>('assistantSettings', userId)[0]
const open = async () => {
  const { result, unmount } = renderHook(useAssistantSettings)
  await waitFor(() => expect(result.current.isLoading).toBe(false))
  return { settings: () => result.current.settings, close: unmount }
}
/** Simulates a restart of the app: only data stored on the device is left. */
const restart = () => act(() => useSettingsEdits.setState({ edits: {} }))

test('while a name is typed only the latest one is sent, and a refused change is undone unless it was changed again', async () => {
  const { settings } = await open()
  await act(() => Promise.all(['', '阿', '阿汐'].map((name) => changeSettings({ name }))))
  expect(requests).toEqual(['{"name":"阿汐"}'])

  server.fail({ path: '/users/me/assistant-settings', method: 'PATCH', status: 400, times: 2 })
  const tell = vi.spyOn(toast, 'error')
  setAssistantName('不许用')
  await act(() => changeSettings({ name: '不许用' }))
  expect(useAssistantNameStore.getState().name).toBe('阿汐')
  expect(tell).toHaveBeenCalledTimes(1)
  const refused = changeSettings({ proactivityLevel: 'active', emojiUsage: 'none' })
  const newer = changeSettings({ emojiUsage: 'rich' })
  expect(await act(() => Promise.all([refused, newer]))).toEqual([false, true])
  await waitFor(() => expect(settings()).toMatchObject({ proactivityLevel: 'balanced', emojiUsage: 'rich' }))
  expect(atServer()).toMatchObject({ name: '阿汐', emojiUsage: 'rich' })
})

test('a change made offline is kept after a restart, and never overwrites a newer one', async () => {
  const first = await open()
  const offline = goOffline()
  await act(() => changeSettings({ personalityStyle: 'calm', responseStyle: 'detailed' }))
  expect([requests, useSettingsEdits.getState().notice]).toEqual([[], '已保存在本机，联网后同步生效'])
  first.close()
  restart()
  const { settings } = await open()
  expect(settings()).toMatchObject({ personalityStyle: 'calm', responseStyle: 'detailed' })

  offline.mockRestore()
  await act(() => changeSettings({ personalityStyle: 'warm' }))
  const [waiting] = await db.outbox.toArray()
  await act(() => sendAssistantSettings(waiting!))
  await waitFor(() => expect(settings().responseStyle).toBe('detailed'))
  expect(settings().personalityStyle).toBe('warm')
  expect(atServer()).toMatchObject({ personalityStyle: 'warm', responseStyle: 'detailed' })
})

test('a name changed offline is shown again once it was sent, although the old one was read at the start', async () => {
  const offline = goOffline()
  await act(() => changeSettings({ name: '小寒' }))
  offline.mockRestore()
  setAssistantName('小汐')
  const [waiting] = await db.outbox.toArray()
  await act(() => sendAssistantSettings(waiting!))
  expect(useAssistantNameStore.getState().name).toBe('小寒')
})

test('permissions changed offline are merged with those changed on another device', async () => {
  const { settings } = await open()
  const offline = goOffline()
  await act(() => changeSettings({ remoteJobPermissions: { proactiveResearch: true } }))
  await act(() => changeSettings({ remoteJobPermissions: { privacy: { diaries: false } } }))
  const [waiting] = await db.outbox.toArray()
  offline.mockRestore()
  await UsersApi.updateAssistantSettings({ remoteJobPermissions: { privacy: { finance: false, diaries: true } } })
  await act(() => sendAssistantSettings(waiting!))
  const all = { proactiveResearch: true, privacy: { finance: false, diaries: false } }
  expect(atServer()?.remoteJobPermissions).toEqual(all)
  await waitFor(() => expect(settings().remoteJobPermissions).toEqual(all))
})

test.each([{ status: 503 }, { delay: 100 }])(
  'with %o no defaults are shown as the account’s settings, and changing one setting keeps all others',
  async (fault) => {
    const arranged = {
      name: '阿汐',
      customPrompt: '先说结论',
      personalityStyle: 'calm',
      enableAutoDiary: false,
    } as const
    await UsersApi.updateAssistantSettings(arranged)
    const mend = server.fail({ path: '/users/me/assistant-settings', method: 'GET', ...fault })
    render(<AssistantSettingsPage />)
    expect(screen.queryByLabelText('管家名字')).toBeNull()
    fireEvent.click(screen.getByRole('tab', { name: '进阶' }))
    expect(screen.queryByLabelText('自定义设定')).toBeNull()
    if (fault.status) {
      const retry = await screen.findByRole('button', { name: '重试' })
      mend()
      fireEvent.click(retry)
    }
    expect((await screen.findByLabelText<HTMLTextAreaElement>('自定义设定')).value).toBe('先说结论')
    fireEvent.click(screen.getByRole('tab', { name: '主动关怀' }))
    fireEvent.click(screen.getByRole('switch', { name: '主动关怀' }))
    await waitFor(() => expect(atServer()).toMatchObject({ ...arranged, enableProactivePush: false }))
  },
)

test('instructions are merged with changes from another device, also after waiting offline', async () => {
  const write = async (text: string) => {
    fireEvent.change(await screen.findByLabelText('自定义设定'), { target: { value: text } })
    fireEvent.click(screen.getByRole('button', { name: '保存' }))
    await waitFor(() => expect(useSettingsEdits.getState().pending).toBe(0))
  }
  await UsersApi.updateAssistantSettings({ customPrompt: '先说结论' })
  render(<AssistantSettingsPage />)
  fireEvent.click(await screen.findByRole('tab', { name: '进阶' }))
  await waitFor(() => expect(screen.getByLabelText<HTMLTextAreaElement>('自定义设定').value).toBe('先说结论'))
  await UsersApi.updateAssistantSettings({ customPrompt: '先说结论\n\n我在备考' })
  await write('请先说结论')
  await waitFor(() => expect(atServer()?.customPrompt).toBe('请先说结论\n\n我在备考'))
  await waitFor(() =>
    expect(screen.getByLabelText<HTMLTextAreaElement>('自定义设定').value).toBe('请先说结论\n\n我在备考'),
  )

  const offline = goOffline()
  await write('请先说结论\n\n我在备考\n\n多用比喻')
  const [waiting] = await db.outbox.toArray()
  offline.mockRestore()
  await UsersApi.updateAssistantSettings({ customPrompt: '请你先说结论\n\n我在备考' })
  await act(() => sendAssistantSettings(waiting!))
  expect(atServer()?.customPrompt).toBe('请你先说结论\n\n我在备考\n\n多用比喻')
})

test('a save that ends after its session does not affect the next session of the same user', async () => {
  server.fail({ path: '/users/me/assistant-settings', method: 'PATCH', delay: 200 })
  const save = changeSettings({ emojiUsage: 'rich' })
  await waitFor(() => expect(requests).toHaveLength(1))
  clearAtSessionEnd('traces')
  localStorage.setItem('userId', userId)
  await save
  expect(useSettingsEdits.getState().pending).toBe(0)
})

test('a change whose request fails after the session has ended is not queued for the next user', async () => {
  server.fail({ path: '/users/me/assistant-settings', method: 'PATCH', delay: 200, drop: true })
  const save = changeSettings({ emojiUsage: 'rich' })
  await waitFor(() => expect(requests).toHaveLength(1))
  clearAtSessionEnd('traces')
  localStorage.setItem('userId', 'next')
  await save
  expect(await db.outbox.toArray()).toEqual([])
})

test('the preview uses the latest settings, including unsaved text, and is not stored in the history', async () => {
  render(<AssistantSettingsPage />)
  fireEvent.click(await screen.findByRole('button', { name: /AI称呼方式/ }))
  fireEvent.click(screen.getByRole('button', { name: /^自定义/ }))
  const address = screen.getByLabelText('自定义称呼')
  fireEvent.change(address, { target: { value: ' 阿知 ' } })
  // Another tab of the page replaces the text field without a `blur` event. The text must be saved anyway.
  fireEvent.click(screen.getByRole('tab', { name: '进阶' }))
  fireEvent.change(screen.getByLabelText('自定义设定'), { target: { value: '先说结论' } })
  fireEvent.click(screen.getByRole('button', { name: '刷新预览' }))
  await screen.findByText(/阿知，.*你另外交代的/)
  expect(atServer()).toMatchObject({ addressMode: 'custom', customAddress: '阿知', customPrompt: '先说结论' })
  expect(server.records('messages', userId)).toEqual([])
})

test('the user can change the quiet hours of the assistant', async () => {
  render(<AssistantSettingsPage />)
  fireEvent.click(await screen.findByRole('tab', { name: '主动关怀' }))
  fireEvent.click(await screen.findByRole('button', { name: '免打扰结束时间 06:00' }))
  fireEvent.click(within(await screen.findByLabelText('小时')).getByText('08'))
  fireEvent.click(screen.getByRole('button', { name: '确定' }))
  await waitFor(() => expect(atServer()).toMatchObject({ quietHoursEnd: '08:00' }))
  await screen.findByRole('button', { name: '免打扰结束时间 08:00' })
})

test.each([
  ['Bad Request', '设置未保存，请检查网络后重试。'],
  ['这台服务器还不能上网查资料', '这台服务器还不能上网查资料'],
])('instructions that could not be saved (%s) stay in the field, and the error is shown', async (message, told) => {
  render(<AssistantSettingsPage />)
  fireEvent.click(await screen.findByRole('tab', { name: '进阶' }))
  server.fail({ path: '/users/me/assistant-settings', method: 'PATCH', status: 400, message, times: 1 })
  const field = await screen.findByLabelText<HTMLTextAreaElement>('自定义设定')
  fireEvent.change(field, { target: { value: '先说结论' } })
  fireEvent.click(screen.getByRole('button', { name: '保存' }))
  expect((await screen.findByRole('alert')).textContent).toBe(told)
  expect(field.value).toBe('先说结论')
})

test('a name is saved shortly after the last key, or at once when the page is closed, but never twice', async () => {
  render(<AssistantSettingsPage />)
  const field = await screen.findByLabelText('管家名字')
  for (const value of ['阿', '阿月']) fireEvent.change(field, { target: { value } })
  expect(requests).toEqual([])
  await waitFor(() => expect(requests).toEqual(['{"name":"阿月"}']))
  fireEvent.change(field, { target: { value: '阿月牙' } })
  window.dispatchEvent(new Event('pagehide'))
  expect(requests.slice(1)).toEqual(['{"name":"阿月牙"}'])
  expect(await db.outbox.count()).toBe(0)

  // If the page is closed while the request is running, the name must not be sent again: another device may have saved
  // a newer one by then.
  server.fail({ path: '/users/me/assistant-settings', method: 'PATCH', delay: 100 })
  const fetching = vi.spyOn(globalThis, 'fetch')
  fireEvent.change(field, { target: { value: '小月' } })
  fireEvent.blur(field)
  await waitFor(() => expect(requests.slice(2)).toEqual(['{"name":"小月"}']))
  window.dispatchEvent(new Event('pagehide'))
  expect(requests).toHaveLength(3)
  // `keepalive` lets the request finish although the page is closed.
  expect(fetching).toHaveBeenCalledWith(
    expect.anything(),
    expect.objectContaining({ body: requests[2], keepalive: true }),
  )
})

test('an address that the user is typing is saved when the page is closed', async () => {
  render(<AssistantSettingsPage />)
  fireEvent.click(await screen.findByRole('button', { name: /AI称呼方式/ }))
  fireEvent.click(screen.getByRole('button', { name: /^自定义/ }))
  fireEvent.change(screen.getByLabelText('自定义称呼'), { target: { value: '船长' } })
  window.dispatchEvent(new Event('pagehide'))
  await waitFor(() => expect(atServer()).toMatchObject({ addressMode: 'custom', customAddress: '船长' }))
})

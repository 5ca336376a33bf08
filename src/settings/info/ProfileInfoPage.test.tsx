import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { readChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { GraphApi } from '@/services/GraphApi'
import { createTestServer } from '../../../server/testServer'
import { ProfileInfoPage } from './ProfileInfoPage'
import { editUserInfo, restoreUserInfo, saveUserInfo, useUserInfoEdits } from './userInfoEdits'

let server: ReturnType<typeof createTestServer>
let user: { id: string }
const open = () =>
  render(
    <AuthContext value={{ user, setUser: vi.fn() } as unknown as AuthContextValue}>
      <ProfileInfoPage />
    </AuthContext>,
  )
const occupation = () => screen.findByLabelText<HTMLInputElement>('职业')

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const answer = await server.signIn()
  user = answer.user
  localStorage.setItem('userId', user.id)
  apiClient.setToken(answer.token)
  await GraphApi.updateUserInfo({ location: '杭州', learnt: '喜欢海' })
})
afterEach(() => vi.restoreAllMocks())

test('text typed letter by letter is saved once, together with fields that the page does not show, even when leaving at once', async () => {
  const { unmount } = open()
  const update = vi.spyOn(GraphApi, 'updateUserInfo')
  const field = await occupation()
  for (const value of ['木', '木工', '木工师']) fireEvent.change(field, { target: { value } })
  // Another device changes the record.
  await apiClient.put('/graph/user-info', { location: '宁波' })
  unmount()
  open()
  expect((await occupation()).value).toBe('木工师')
  await waitFor(async () =>
    expect(await GraphApi.getUserInfo()).toMatchObject({ occupation: '木工师', learnt: '喜欢海', location: '宁波' }),
  )
  expect(update).toHaveBeenCalledTimes(1)
  // Waits until the save has ended, so that it doesn't affect the next test.
  await waitFor(() => expect(useUserInfoEdits.getState().changes).toBeUndefined())
})

test('a text that could not be saved stays in its field and is sent with the next change', async () => {
  open()
  await occupation()
  const lift = server.fail({ path: '/graph/user-info', method: 'PUT', status: 500 })
  const update = vi.spyOn(GraphApi, 'updateUserInfo')
  fireEvent.change(await occupation(), { target: { value: '木工' } })
  await waitFor(() => expect(update).toHaveBeenCalledTimes(1))
  await expect(update.mock.results[0]!.value).rejects.toThrow()
  lift()
  expect((await occupation()).value).toBe('木工')
  fireEvent.change(screen.getByLabelText('所在地'), { target: { value: '宁波' } })
  await waitFor(async () =>
    expect(await GraphApi.getUserInfo()).toMatchObject({ occupation: '木工', location: '宁波' }),
  )
})

test('a text that could not be saved offline is sent when the connection is back, even if the page was closed', async () => {
  const { unmount } = open()
  fireEvent.change(await occupation(), { target: { value: '木工' } })
  const failed = vi.spyOn(appLogger, 'error')
  networkStatusMonitor.holdOffline(true)
  unmount()
  await waitFor(() => expect(failed).toHaveBeenCalled())
  networkStatusMonitor.holdOffline(false)
  await waitFor(async () => expect(await GraphApi.getUserInfo()).toMatchObject({ occupation: '木工' }))
  await waitFor(() => expect(useUserInfoEdits.getState().changes).toBeUndefined())
})

describe('a text that was not saved because the session had expired', () => {
  const typeAndExpire = async () => {
    const { unmount } = open()
    const lift = server.fail({ path: '/graph/user-info', method: 'PUT', status: 401 })
    const failed = vi.spyOn(appLogger, 'error')
    fireEvent.change(await occupation(), { target: { value: '船长' } })
    await waitFor(() => expect(failed).toHaveBeenCalled())
    act(() => clearAtSessionEnd('traces'))
    unmount()
    lift()
  }

  test('is saved when the page is opened again', async () => {
    await typeAndExpire()
    open()
    await waitFor(async () => expect(await GraphApi.getUserInfo()).toMatchObject({ occupation: '船长' }))
    await waitFor(() => expect(useUserInfoEdits.getState().changes).toBeUndefined())
  })

  test('does not overwrite a newer one of another device, unless the user wants it', async () => {
    const warn = vi.spyOn(toast, 'warning')
    await typeAndExpire()
    await apiClient.put('/graph/user-info', { occupation: '木工' })
    open()
    await waitFor(() => expect(warn).toHaveBeenCalled())
    expect(useUserInfoEdits.getState().changes).toBeUndefined()
    const { onClick } = warn.mock.calls[0]![1]!.action as unknown as { onClick: () => void }
    act(onClick)
    await waitFor(async () => expect(await GraphApi.getUserInfo()).toMatchObject({ occupation: '船长' }))
    await waitFor(() => expect(useUserInfoEdits.getState().changes).toBeUndefined())
  })
})

test('a text that was saved while the page was being closed is not reported as unsaved at the next visit', async () => {
  const { unmount } = open()
  const field = await occupation()
  const lift = server.fail({ path: '/graph/user-info', method: 'PUT', drop: true, applied: true })
  fireEvent.change(field, { target: { value: '船长' } })
  await waitFor(async () => expect(await GraphApi.getUserInfo()).toMatchObject({ occupation: '船长' }))
  act(() => clearAtSessionEnd('traces'))
  unmount()
  lift()
  const tell = [vi.spyOn(toast, 'warning'), vi.spyOn(toast, 'info')]
  open()
  await waitFor(() => expect(readChatDraft('form:user-info')).toBeNull())
  tell.forEach((toasts) => expect(toasts).not.toHaveBeenCalled())
})

test('what the user types while an old draft is compared with the server stays on the device until it is saved', async () => {
  saveChatDraft('form:user-info', JSON.stringify({ changes: { location: '杭州' } }))
  const restored = restoreUserInfo()
  editUserInfo({}, { occupation: '木工' })
  await restored
  expect(readChatDraft('form:user-info')?.text).toContain('木工')
  await waitFor(() => expect(useUserInfoEdits.getState().changes).toBeUndefined())
})

test('a save that waits for an earlier one is not sent for the next user', async () => {
  let endFirst = () => {}
  const first = new Promise<void>((resolve) => (endFirst = resolve))
  const update = vi.spyOn(GraphApi, 'updateUserInfo').mockReturnValueOnce(first as never)
  for (const bio of ['爱海', '爱海，也爱山']) {
    editUserInfo({}, { bio })
    saveUserInfo()
  }
  await waitFor(() => expect(update).toHaveBeenCalledTimes(1))
  localStorage.setItem('userId', 'next')
  clearAtSessionEnd('traces')
  endFirst()
  await new Promise((resolve) => setTimeout(resolve))
  expect(update).toHaveBeenCalledTimes(1)
})

import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { createAdminOperation } from '@/../server/proposals/adminOperations.ts'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import * as saving from '@/media/saving/saveToDevice'
import { hashPassword, accountsOf } from '../../../../../server/accounts/accounts.ts'
import { revisionOf } from '../../../../../server/media/uploadedFiles.ts'
import { propose, proposalsOf, withdrawProposal, type Operation } from '../../../../../server/proposals/proposals.ts'
import { createTestServer } from '../../../../../server/testServer.ts'
import { OperationApproval } from './OperationApproval'

const server = createTestServer()
let userId: string

beforeAll(() => {
  appLogger.enableConsoleLog = false
})
beforeEach(async () => {
  userId = (await signInTo(server)).id
})
afterEach(() => {
  server.dispose()
  vi.useRealTimers()
})

const ask = (type: string, payload: Operation['payload'], validMs?: number) => {
  const operations = [{ type, summary: '', payload }]
  return propose(server.world, userId, { sessionId: null, operations, validMs }).id
}
const show = (proposalId: string, session: object = {}) => {
  const value = { user: { id: userId, username: '' }, sessionStatus: 'online-authed', ...session }
  return render(
    <AuthContext value={value as unknown as AuthContextValue}>
      <OperationApproval props={{ proposalId }} />
    </AuthContext>,
  )
}
const todo = { title: '买票', date: '2026-03-14' }
const titles = () => server.records<{ title: string }>('todos', userId).map(({ title }) => title)

test('a confirmed proposal is executed once, despite double taps and two devices', async () => {
  const id = ask('create_todo', todo)
  show(id)
  show(id)
  await waitFor(() => expect(screen.getAllByText(/买票 · /)).toHaveLength(2))
  const buttons = screen.getAllByRole('button', { name: '确认创建（1）' })
  for (const button of [...buttons, ...buttons]) fireEvent.click(button)
  await waitFor(() => expect(screen.getAllByText('此提案已处理')).toHaveLength(2))
  expect(titles()).toEqual(['买票'])
})

test('after a lost response the proposal is read again before it can be decided', async () => {
  server.fail({ path: '/agent-tools/proposals', method: 'POST', drop: true, applied: true, times: 1 })
  show(ask('create_todo', todo))
  fireEvent.click(await screen.findByRole('button', { name: '确认创建（1）' }))
  expect(await screen.findByText('此提案已处理')).toBeTruthy()
  expect(titles()).toEqual(['买票'])
})

test('a decision that the server refuses leaves the proposal open, even if it cannot be read again', async () => {
  show(ask('create_todo', todo))
  const button = await screen.findByRole('button', { name: '确认创建（1）' })
  server.fail({ path: '/agent-tools/proposals', status: 404, message: '提案不存在' })
  fireEvent.click(button)
  expect(await screen.findByText('提案不存在')).toBeTruthy()
  expect(button).toHaveProperty('disabled', false)
})

test('a proposal that could not be read is read when the connection is back', async () => {
  server.fail({ path: '/agent-tools/proposals', method: 'GET', drop: true, times: 1 })
  show(ask('create_todo', todo))
  expect(await screen.findByText('暂时无法读取操作提案')).toBeTruthy()
  expect(await screen.findByRole('button', { name: '确认创建（1）' })).toBeTruthy()
})

test('a picture that never arrives is not awaited for ever', async () => {
  vi.useFakeTimers()
  const id = ask('generate_image', { prompt: '不返回' })
  show(id)
  fireEvent.click(await screen.findByRole('button', { name: '确认执行' }))
  expect(await screen.findByText('费用已确认，正在执行…')).toBeTruthy()
  await act(() => vi.advanceTimersByTimeAsync(150_000))
  expect(screen.getByText('费用已确认，结果暂未返回')).toBeTruthy()
  cleanup()
  // The user opens the conversation again a week later.
  vi.setSystemTime(Date.now() + 7 * 86_400_000)
  show(id)
  expect(await screen.findByText('此提案已处理')).toBeTruthy()
})

test('a proposal expires in time, also while it is on the screen', async () => {
  vi.useFakeTimers()
  show(ask('create_todo', todo, 60_000))
  const button = await screen.findByRole('button', { name: '确认创建（1）' })
  await act(() => vi.advanceTimersByTimeAsync(61_000))
  expect(screen.getByText('提案已过期，请重新发起')).toBeTruthy()
  expect([button.isConnected, screen.queryAllByRole('button')]).toEqual([false, []])
})

test.each([
  ['by a later message', () => recordsChanged('scheduled-tasks')],
  ['on another device, from which the user returns', () => window.dispatchEvent(new Event('focus'))],
])('a proposal closes by itself after it was settled %s', async (_, notice) => {
  const id = ask('create_schedule_task', { title: '吃药', time: '21:00' })
  show(id)
  await screen.findByRole('button', { name: '确认执行' })
  withdrawProposal(server.world, proposalsOf(server.world).find(userId, id)!)
  notice()
  expect(await screen.findByText('已拒绝操作')).toBeTruthy()
  expect(screen.queryAllByRole('button')).toEqual([])
})

test('a proposal that has expired only by a fast device clock can be decided as long as the server accepts it', async () => {
  const id = ask('create_todo', todo)
  const expiresAt = new Date(Date.now() - 1).toISOString()
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const answer = await server.fetch(...request)
    return Response.json({ ...(await answer.json()), ...(request[1]?.method !== 'POST' && { expiresAt }) })
  })
  show(id)
  fireEvent.click(await screen.findByRole('button', { name: '确认创建（1）' }))
  await waitFor(() => expect(titles()).toEqual(['买票']))
})

test('a file that has changed since the confirmation is not saved', async () => {
  const save = vi.spyOn(saving, 'saveDecryptedFile').mockResolvedValue('browser')
  const bytes = new TextEncoder().encode('海')
  const fields = { type: 'image', filename: '..海:岸.png', mimeType: 'image/png', size: 3 }
  const { id: fileId } = server.world.records.table('media').insert(userId, fields)
  await server.world.files.write(fileId, bytes)
  show(ask('download_app_album_photo', { fileId, revision: await revisionOf(server.world, fileId) }))
  fireEvent.click(await screen.findByRole('button', { name: '确认执行' }))
  const download = await screen.findByRole('button', { name: '下载照片' })
  fireEvent.click(download)
  await waitFor(() => expect(save).toHaveBeenCalledOnce())
  expect(save.mock.lastCall![1]).toBe('海_岸.png')

  await server.world.files.write(fileId, new TextEncoder().encode('岸'))
  await screen.findByRole('button', { name: '下载照片' })
  fireEvent.click(download)
  expect(await screen.findByText('无法核对下载版本，请重新确认')).toBeTruthy()
  expect(save).toHaveBeenCalledOnce()
})

test('an administrative operation is shown only to an administrator, who confirms it with the password', async () => {
  const reference = `admin_action_${createAdminOperation(server.world, userId)}`
  const admin = { id: userId, username: '', role: 'super_admin', status: 'active' }
  for (const session of [{}, { user: admin, sessionStatus: 'offline-authed' }]) {
    const { container, unmount } = show(reference, session)
    expect(container.textContent).toBe('')
    unmount()
  }
  // The app believes that this user is an administrator, but the server knows that this isn't true.
  const { unmount } = show(reference, { user: admin })
  expect(await screen.findByText('没有权限')).toBeTruthy()
  unmount()

  const accounts = accountsOf(server.world)
  const fields = { role: 'super_admin', status: 'active', password: await hashPassword('Right123') } as const
  const { inviteCode } = accounts.update(accounts.find(userId)!, fields)
  show(reference, { user: admin })
  fireEvent.click(await screen.findByRole('button', { name: '验证身份' }))
  const confirmWith = async (password: string) => {
    fireEvent.change(screen.getByLabelText('账号密码'), { target: { value: password } })
    await act(async () => fireEvent.click(screen.getByRole('button', { name: '用密码确认' })))
  }
  await confirmWith('Wrong123')
  expect(await screen.findByText('密码不正确')).toBeTruthy()
  expect(accounts.find(userId)!.inviteCode).toBe(inviteCode)
  await confirmWith('Right123')
  expect(await screen.findByText(/^邀请码已换成/)).toBeTruthy()
  expect(accounts.find(userId)!.inviteCode).not.toBe(inviteCode)
})

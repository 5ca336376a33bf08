import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { appRouter } from '@/core/navigation/appRouter'
import { signInTo } from '@/core/session/testSession'
import { GroupsApi } from '@/services/GroupsApi'
import { createTestServer } from '../../../server/testServer'
import { GroupInviteSheet } from '../manage/GroupInviteSheet'
import { useGroupRoomActions } from '../manage/useGroupRoomActions'
import { CreateGroupSheet } from './CreateGroupSheet'

const server = createTestServer()
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
/** The server processes the request, but its response is lost. */
const loseAnswer = (method: string, path: string) => server.fail({ path, method, drop: true, applied: true, times: 1 })

beforeEach(async () => {
  vi.restoreAllMocks()
  await signInTo(server)
})

test('a group whose responses were lost is created only once, with the name that was corrected afterwards', async () => {
  const onCreated = vi.fn()
  render(<CreateGroupSheet onClose={() => undefined} onCreated={onCreated} />)
  fireEvent.click(screen.getByRole('radio', { name: /通用群/ }))
  const write = (name: string) => fireEvent.change(screen.getByLabelText('群名称'), { target: { value: name } })
  write('周末爬三')
  loseAnswer('POST', '/groups')
  loseAnswer('POST', '/groups')
  press('创建群组')
  await waitFor(async () => expect((await GroupsApi.getGroups()).groups).toHaveLength(1))
  await screen.findByRole('button', { name: '创建群组' })
  write('周末爬山')
  press('创建群组')
  await waitFor(() => expect(onCreated).toHaveBeenCalledOnce())
  expect((await GroupsApi.getGroups()).groups.map(({ name }) => name)).toEqual(['周末爬山'])
})

test('if the goals can not be loaded, the form does not say that there are none', async () => {
  server.fail({ path: '/goals', status: 502, times: 1 })
  render(<CreateGroupSheet onClose={() => undefined} onCreated={() => undefined} />)
  await screen.findByText('目标加载失败')
  expect(screen.queryByText(/还没有进行中的目标/)).toBeNull()
  press('重试')
  await screen.findByText(/还没有进行中的目标/)
})

test('a user whose join response was lost is not told that they were already a member', async () => {
  const { token } = await server.signIn('13900000000')
  const answer = await server.fetch('/api/groups', {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ name: '看海', type: 'free' }),
  })
  const { id, inviteCode } = (await answer.json()) as { id: string; inviteCode: string }
  loseAnswer('POST', '/groups/join')
  expect(await GroupsApi.joinGroup(inviteCode)).toEqual({ joined: true, groupId: id })
  expect(await GroupsApi.joinGroup(inviteCode)).toEqual({ joined: false, groupId: id })
})

test('after a reset whose response was lost, the new invite code is loaded', async () => {
  const group = await GroupsApi.createGroup({ name: '看海', type: 'free' })
  const refreshDetail = vi.fn(async () => undefined)
  render(<GroupInviteSheet group={group} refreshDetail={refreshDetail} onClose={() => undefined} />)
  loseAnswer('POST', `/groups/${group.id}/invite-code/reset`)
  press('重置邀请码（旧链接失效）')
  await waitFor(() => expect(refreshDetail).toHaveBeenCalledOnce())
  expect((await GroupsApi.getGroup(group.id)).group.inviteCode).not.toBe(group.inviteCode)
})

test('a user who has opened another page is not redirected when a group is finally dissolved', async () => {
  const { id } = await GroupsApi.createGroup({ name: '看海', type: 'free' })
  appRouter.replace(`/group-chat?groupId=${id}`)
  const options = { groupId: id, userId: 'me', refreshDetail: async () => undefined }
  const { result, unmount } = renderHook(() => useGroupRoomActions(options))
  server.fail({ path: `/groups/${id}`, method: 'DELETE', delay: 100, times: 1 })
  act(() => result.current.ask({ type: 'dissolve' }))
  act(() => void result.current.handleConfirm())
  appRouter.push('/create-diary')
  unmount()
  await waitFor(async () => expect((await GroupsApi.getGroups()).groups).toEqual([]))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(window.location.pathname).toBe('/create-diary')
})

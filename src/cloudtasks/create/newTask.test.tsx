import { act, renderHook, waitFor } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { UsersApi } from '@/services/UsersApi'
import { createTestServer } from '../../../server/testServer'
import { TaskCreation } from './TaskCreation'
import { deriveTaskTitle, taskPrompt } from './taskRequest'
import { useTaskPermissions } from './useTaskPermissions'

const server = createTestServer()

beforeEach(async () => {
  await signInTo(server)
})
afterEach(() => server.dispose())

test.each([
  ['## 周报\n写三段', [], '周报'],
  ['海'.repeat(30), [], `${'海'.repeat(24)}…`],
  ['> * - #', [{ type: 'video' }], '视频任务'],
  ['', [{ type: 'pdf' }], '文件任务'],
  ['', [], '云任务'],
])('%j is called %s', (content, attachments, title) => expect(deriveTaskTitle(content, attachments)).toBe(title))

test('the settings of the animation skill are appended to the request', () => {
  const lines = taskPrompt('', { templateId: 'product-story', title: '', aspect: '16:9' }).split('\n')
  expect(lines[0]).toBe('请基于我发送的参考素材完成任务。')
  expect([lines[3], lines[5], lines[6], lines[7]]).toEqual([
    '模板：产品图文动画（id: product-story）',
    '画幅：16:9',
    '片头标题：产品图文动画',
    '每镜默认时长：5s',
  ])
})

test('a request whose response was lost makes one task, also after a reload, and a changed request makes another', async () => {
  const creation = new TaskCreation()
  const ask = (content: string, by = creation) => by.create({ content, attachments: [], skipUserMessage: false }, {})
  const { draftSessionId } = creation
  server.fail({ path: '/remote-jobs', method: 'POST', drop: true, applied: true, times: 4 })
  await expect(ask('写一页')).rejects.toThrow()
  expect(creation.draftSessionId).not.toBe(draftSessionId)
  vi.resetModules()
  const reloaded = new (await import('./TaskCreation')).TaskCreation()
  await expect(ask('写一页', reloaded)).rejects.toThrow()
  vi.setSystemTime(Date.now() + 3_600_000)
  expect((await ask('写一页', reloaded)).reused).toBe(true)
  vi.useRealTimers()
  expect((await ask('写两页')).reused).toBe(false)
  expect((await RemoteJobsApi.list()).jobs).toHaveLength(2)
})

test('a permission chosen before the defaults are loaded changes no others and survives leaving the page', async () => {
  await UsersApi.updateAssistantSettings({ remoteJobPermissions: { egressMode: 'none', privacy: { health: false } } })
  server.fail({ path: '/remote-jobs/permissions', delay: 50 })
  const { result, unmount } = renderHook(() => useTaskPermissions())
  expect(await result.current.toSend()).toBeUndefined()
  const { value } = result.current
  act(() => result.current.change({ ...value, privacy: { ...value.privacy, diaries: false } }))
  const expected = { egressMode: 'none', privacy: { diaries: false, health: false, notes: true } }
  expect(await result.current.toSend()).toMatchObject(expected)
  await waitFor(() => expect(result.current.value).toMatchObject(expected))
  unmount()
  const { result: reopened } = renderHook(() => useTaskPermissions())
  expect(await reopened.current.toSend()).toMatchObject(expected)
  act(() => reopened.current.reset())
  expect(reopened.current.value.privacy.diaries).toBe(true)
})

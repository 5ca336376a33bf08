import { act, renderHook } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi } from '@/services/ProjectsApi'
import { createTestServer } from '../../../server/testServer'
import { useNewProjectTask } from './useNewProjectTask'

const server = createTestServer()
afterEach(() => server.dispose())

test('the text of a new task is kept when its page is left, until the task is created', async () => {
  await signInTo(server)
  const project = await ProjectsApi.create({ name: '季度复盘', clientId: 'p' })
  const first = renderHook(useNewProjectTask)
  act(() => first.result.current.change({ request: '写一页总结' }))
  first.unmount()
  const { result } = renderHook(useNewProjectTask)
  expect(result.current.request).toBe('写一页总结')
  server.fail({ path: '/projects', method: 'POST', status: 400, message: '磁盘还没有准备好', times: 1 })
  await act(() => result.current.create(project))
  expect(result.current).toMatchObject({ request: '写一页总结', error: '磁盘还没有准备好' })

  // Entering the same text again creates another task.
  await act(() => result.current.create(project))
  act(() => result.current.change({ request: '写一页总结' }))
  await act(() => result.current.create(project))
  expect(await ProjectConversationApi.list(project.id)).toHaveLength(2)
})

test('a task whose response was lost is created once; the same text in an emptied form makes another task', async () => {
  await signInTo(server)
  const project = await ProjectsApi.create({ name: '季度复盘', clientId: 'p' })
  const { result } = renderHook(useNewProjectTask)
  const start = async (request: string) => {
    act(() => result.current.change({ request }))
    await act(() => result.current.create(project))
    return (await ProjectConversationApi.list(project.id)).length
  }
  server.fail({ path: '/projects', method: 'POST', drop: true, applied: true, times: 4 })
  expect([await start('写周报'), await start('写周报')]).toEqual([1, 1])
  act(() => result.current.change({ request: '' }))
  expect(await start('写周报')).toBe(2)
})

import { act, renderHook, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { GoalsApi } from '@/services/GoalsApi'
import { createTestServer } from '../../../../../server/testServer'
import { useActionGoals } from './useActionGoals'

let server: ReturnType<typeof createTestServer>

beforeEach(async () => {
  server = createTestServer()
  await clearAllData()
  await signInTo(server)
})
afterEach(() => server.dispose())

test('a failed request keeps the order and the teams that were loaded before', async () => {
  const goals = [await GoalsApi.create({ title: '一' }), await GoalsApi.create({ title: '二' })]
  await GoalsApi.reorder(goals.map(({ id }, order) => ({ id, order })))
  const { result } = renderHook(() => useActionGoals())
  await waitFor(() => expect(result.current.goals.map(({ title }) => title)).toEqual(['一', '二']))
  const atServer = result.current.goals
  expect(atServer[0]!.expertTeam?.base).not.toHaveLength(0)

  server.fail({ path: '/goals', method: 'GET', status: 500, times: 1 })
  act(result.current.retryLoad)
  await waitFor(() => expect(server.world.faults.list()).toHaveLength(0))
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  expect(result.current.goals).toEqual(atServer)
})

test('goals stay where they were dropped until another device sorts them, unless the server refuses the order', async () => {
  const ids: Record<string, string> = {}
  for (const title of ['三', '二', '一']) ids[title] = (await GoalsApi.create({ title })).id

  const { result } = renderHook(() => useActionGoals())
  const titles = () => result.current.goals.map(({ title }) => title).join('')
  await waitFor(() => expect(titles()).toBe('一二三'))
  const tell = vi.spyOn(toast, 'error')
  server.fail({ path: '/goals/reorder', status: 400, times: 1 })
  await act(() => result.current.moveGoal(ids['三']!, ids['一']!))
  expect([titles(), tell.mock.calls.length]).toEqual(['一二三', 1])
  await act(() => result.current.moveGoal(ids['三']!, ids['一']!))
  expect(titles()).toBe('三一二')

  await GoalsApi.reorder(['二', '三', '一'].map((title, order) => ({ id: ids[title]!, order })))
  await waitFor(() => expect(titles()).toBe('二三一'))
})

test('a paused goal counts neither as in progress nor as completed', async () => {
  const { id } = await GoalsApi.create({ title: '一' })
  await GoalsApi.pause(id)
  const { result } = renderHook(() => useActionGoals())
  await waitFor(() => expect(result.current.goals).toHaveLength(1))
  expect(result.current).toMatchObject({ activeCount: 0, completedCount: 0 })
})

import { act, renderHook, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { clearAllData } from '@/localdata/db'
import { GoalsApi } from '@/services/GoalsApi'
import { createTestServer } from '../../../../../server/testServer'
import { useActionGoals } from './useActionGoals'

test('goals stay where they were dropped, until another device arranges them anew', async () => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof server.fetch>) => server.fetch(...request))
  await clearAllData()
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  const ids: Record<string, string> = {}
  for (const title of ['三', '二', '一']) ids[title] = (await GoalsApi.create({ title })).id

  const { result } = renderHook(() => useActionGoals(true))
  const titles = () => result.current.goals.map(({ title }) => title).join('')
  await waitFor(() => expect(titles()).toBe('一二三'))
  await act(() => result.current.moveGoal(ids['三']!, ids['一']!))
  expect(titles()).toBe('三一二')

  await GoalsApi.reorder(['二', '三', '一'].map((title, order) => ({ id: ids[title]!, order })))
  await waitFor(() => expect(titles()).toBe('二三一'))
  server.dispose()
})

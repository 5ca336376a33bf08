import { act, renderHook, waitFor } from '@testing-library/react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { recordsChanged, subscribeAnyChange } from '@/localdata/queryCache/recordsChanged'
import { toggleTodo } from '@/records/planning/todos/data/todoActions'
import { TodosApi } from '@/services/TodosApi'
import { createTestServer } from '../../../../../server/testServer'
import { useCardTodos } from './useCardTodos'

test("a todo that the assistant has just created stays on its card when the list comes from the device's database", async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  await clearAllData()
  await signInTo(server)
  const date = '2026-03-12'
  // The device has this todo in its database, but not the one that the assistant creates.
  await TodosApi.create(null, { title: '买牛奶', date })
  const made = await apiClient.post<{ id: string }>('/todos', { title: '给妈妈打电话', date })
  server.fail({ path: '/todos', method: 'GET', status: 500 })

  const items = [{ id: made.id, title: '给妈妈打电话', date }]
  const { result } = renderHook(() => useCardTodos({ items, first: date, last: date, isSpecimen: false }))
  recordsChanged('todos')
  await waitFor(() => expect(result.current[0].map(({ title }) => title)).toEqual(['给妈妈打电话', '买牛奶']))
  server.dispose()
})

test('a tick that is being sent stays when the list is loaded again', async () => {
  const server = createTestServer()
  await clearAllData()
  await signInTo(server)
  const date = '2026-03-12'
  const todo = await TodosApi.create(null, { title: '买牛奶', date })
  const { result } = renderHook(() => useCardTodos({ items: [todo], first: date, last: date, isSpecimen: false }))
  await waitFor(() => expect(result.current[0][0]?.createdAt).toBeTruthy())
  const seen = () => result.current[0].map(({ completed }) => completed)
  server.fail({ path: '/todos', method: 'PUT', delay: 300 })
  const ticking = toggleTodo(result.current[0][0]!)
  recordsChanged('todos')
  await act(() => new Promise((done) => setTimeout(done, 150)))
  expect(seen()).toEqual([true])
  await act(() => ticking)
  expect(seen()).toEqual([true])
  server.dispose()
})

test('an old card shows the todos that its days have now', async () => {
  const server = createTestServer()
  await clearAllData()
  await signInTo(server)
  const [first, last] = ['2026-03-09', '2026-03-15']
  const moved = await TodosApi.create(null, { title: '取快递', date: '2026-03-12' })
  await TodosApi.update(null, moved.id, { date: '2026-03-13' })
  const areReported = new Promise((reported) => subscribeAnyChange(reported))
  await TodosApi.create(null, { title: '买牛奶', date: '2026-03-12' })
  // Otherwise a request caused by these changes could still be running when the other device deletes the todo.
  await areReported
  const { result } = renderHook(() => useCardTodos({ items: [moved], first, last, isSpecimen: false }))
  const shown = () => result.current[0].map(({ title, date }) => `${date} ${title}`).sort()
  await waitFor(() => expect(shown()).toEqual(['2026-03-12 买牛奶', '2026-03-13 取快递']))

  // Another device deletes a todo, then the user returns to this one.
  await apiClient.delete(`/todos/${moved.id}`)
  act(() => void window.dispatchEvent(new Event('focus')))
  await waitFor(() => expect(shown()).toEqual(['2026-03-12 买牛奶']))
  server.dispose()
})

test('after a change, the cards of a month share one request, and hidden ones send none', async () => {
  const server = createTestServer()
  await clearAllData()
  await signInTo(server)
  const read = vi.spyOn(TodosApi, 'getAllByRange')
  const open = (day: string, isShown = true) =>
    renderHook(() => useCardTodos({ items: [], first: day, last: day, isSpecimen: false }), {
      wrapper: ({ children }) => <PageActivityProvider active={isShown}>{children}</PageActivityProvider>,
    })
  const days = ['2026-03-12', '2026-03-12', '2026-03-20']
  const cards = days.map((day) => open(day))
  open('2026-04-13', false)
  await waitFor(() => expect(read).toHaveBeenCalled())
  await act(() => new Promise((done) => setTimeout(done, 150)))
  read.mockClear()
  for (const date of new Set(days)) await apiClient.post('/todos', { title: '买牛奶', date })
  recordsChanged('finance')
  for (const [at, { result }] of cards.entries())
    await waitFor(() => expect(result.current[0]).toMatchObject([{ title: '买牛奶', date: days[at] }]))
  expect(read).toHaveBeenCalledOnce()
  server.dispose()
})

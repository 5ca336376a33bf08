import { act, render, renderHook, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { dayOfMonth, monthNumber } from '@/core/text/calendarDays'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { clearAllData } from '@/localdata/db'
import { GoalsApi } from '@/services/GoalsApi'
import { TodosApi } from '@/services/TodosApi'
import { SyncEngineService } from '@/sync/SyncEngine'
import { createTestServer } from '../../../../../server/testServer'
import { GoalTodosCard } from '../../goals/todos/GoalTodosCard'
import { TodoCalendarStrip } from '../calendar/TodoCalendarStrip'
import { useTodosOfDay, useTodosOfMonth } from './useTodos'

const server = createTestServer()
const date = toLocalDateKey()
let requests: string[] = []

beforeEach(async () => {
  requests = []
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) => {
    requests.push(`${init?.method ?? 'GET'} ${new URL(input, 'http://127.0.0.1').pathname}`)
    return server.fetch(input, init)
  })
  await clearAllData()
  const { token, user } = await server.signIn(`139${String(Math.random()).slice(2, 10)}`)
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

/** Creates a todo as another device would, without this device's caches and database. */
const writeElsewhere = (todo: object) =>
  server.fetch('/api/todos', {
    method: 'POST',
    body: JSON.stringify({ date, ...todo }),
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${localStorage.getItem('token')}` },
  })

test('twenty todos written offline reach the server, and the lists are not loaded again for each of them', async () => {
  const links = [vi.spyOn(networkStatusMonitor, 'canRequest'), vi.spyOn(networkService, 'getStatus')]
  links.forEach((link) => link.mockReturnValue(false))
  const { result } = renderHook(() => ({ day: useTodosOfDay(date).todos, month: useTodosOfMonth(date) }))
  for (let order = 0; order < 20; order++) await TodosApi.create(null, { title: `第 ${order} 件`, date, order })
  await waitFor(() => expect(result.current.day).toHaveLength(20))

  links.forEach((link) => link.mockRestore())
  server.fail({ path: '/todos', delay: 20 })
  await act(() => new SyncEngineService().sync())
  await waitFor(() => expect(result.current.month.map(({ id }) => id.startsWith('local'))).not.toContain(true))
  expect(result.current.month).toHaveLength(20)
  expect(requests.filter((request) => request === 'POST /api/todos')).toHaveLength(20)
  expect(requests.filter((request) => request === 'GET /api/todos').length).toBeLessThan(10)
})

test('a day shows its todos at once if the calendar has loaded its month', async () => {
  await writeElsewhere({ title: '买菜', order: 1 })
  await writeElsewhere({ title: '跑步', order: 0 })
  const month = renderHook(() => useTodosOfMonth(date))
  await waitFor(() => expect(month.result.current).toHaveLength(2))
  const { result } = renderHook(() => useTodosOfDay(date))
  expect(result.current).toMatchObject({ isLoading: false, todos: [{ title: '跑步' }, { title: '买菜' }] })
})

test("the last week of a month also counts the todos of the next month's days", async () => {
  await writeElsewhere({ title: '买菜', date: '2026-04-02' })
  render(<TodoCalendarStrip selectedDate="2026-03-31" onSelectDate={() => undefined} todosByDate={{}} />)
  await screen.findAllByRole('button', { name: '4月2日，1 个待办' })
})

test('a todo made on another device appears in the calendar and with its goal when the user returns to the window', async () => {
  const goal = await GoalsApi.create({ title: '跑步' })
  // Wait until the new goal is reported, or the lists would be loaded again because of it.
  await new Promise((resolve) => setTimeout(resolve, 150))
  render(<TodoCalendarStrip selectedDate={date} onSelectDate={() => undefined} todosByDate={{}} />)
  await waitFor(() => expect(requests).toContain('GET /api/todos'))
  const card = render(<GoalTodosCard goal={goal} />)
  await card.findByText('当天没有待办')
  await writeElsewhere({ title: '买跑鞋', goalId: goal.id })
  act(() => void window.dispatchEvent(new Event('focus')))
  await card.findByText('买跑鞋')
  await waitFor(() =>
    expect(
      screen.getAllByRole('button', { name: `${monthNumber(date)}月${dayOfMonth(date)}日，1 个待办` }),
    ).toHaveLength(2),
  )
})

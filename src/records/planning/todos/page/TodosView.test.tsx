import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { createRef } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { TodosView, type TodosViewHandle } from './TodosView'
import { useShownDay } from './useShownDay'

test('a day that could not be loaded is not shown as empty, and todos whose goals could not be loaded are mentioned', async () => {
  appLogger.enableConsoleLog = false
  const failure = new Error('500')
  const todo = { id: 'a', title: '给绿萝换水', goalId: 'home', order: 0 } as Todo
  const getTodos = vi.spyOn(TodosApi, 'getAllByDate').mockRejectedValue(failure)
  vi.spyOn(TodosApi, 'getAllByRange').mockRejectedValue(failure)
  const getGoals = vi.spyOn(GoalsApi, 'getAll').mockRejectedValue(failure)
  render(<TodosView route="/todos" isActive />)
  const retry = () => screen.findByRole('button', { name: '重试' })
  await retry()

  getTodos.mockResolvedValue([todo])
  fireEvent.click(await retry())
  await screen.findByText(/属于它们的待办暂时看不到/)
  expect(screen.queryByText('今天还没有待办')).toBeNull()

  getGoals.mockResolvedValue([{ id: 'home', title: '收拾家' } as Goal])
  fireEvent.click(await retry())
  await screen.findByText('给绿萝换水')
})

test('a day with many todos shows the first ones at once and the rest soon after', async () => {
  const goals = ['home', 'work'].map((id) => ({ id, title: id }) as Goal)
  const todoAt = (at: number) =>
    ({ id: `${at}`, title: `第 ${at} 件`, goalId: at < 50 ? 'home' : 'work', order: at }) as Todo
  vi.spyOn(GoalsApi, 'getAll').mockResolvedValue(goals)
  vi.spyOn(TodosApi, 'getAllByDate').mockResolvedValue(Array.from({ length: 60 }, (_, at) => todoAt(at)))
  vi.spyOn(TodosApi, 'getAllByRange').mockResolvedValue([])
  render(<TodosView route="/todos" isActive />)
  await screen.findByText('第 0 件')
  expect(screen.queryByText('第 59 件')).toBeNull()
  // `findByText` would print the whole page at each attempt, which slows down the rendering.
  await waitFor(() => expect(screen.queryAllByText(/^第 \d+ 件$/).length).toBe(60))
})

test('a todo created offline stays selected when it gets its id from the server', async () => {
  const milk = { id: 'local_1', clientId: 'c1', title: '买牛奶', order: 0 } as Todo
  vi.spyOn(GoalsApi, 'getAll').mockResolvedValue([])
  vi.spyOn(TodosApi, 'getAllByRange').mockResolvedValue([])
  const getTodos = vi.spyOn(TodosApi, 'getAllByDate').mockResolvedValue([milk])
  render(<TodosView route="/todos" isActive />)
  fireEvent.click(await screen.findByRole('button', { name: '批量删除' }))
  fireEvent.click(await screen.findByRole('checkbox', { name: '选择待办：买牛奶' }))
  getTodos.mockResolvedValue([{ ...milk, id: 't1', title: '买牛奶和面包' }])
  act(() => recordsChanged('todos'))
  await screen.findByRole('checkbox', { name: '取消选择：买牛奶和面包' })
})

test.each(['2026-01-15T08:00', '2026-01-16T08:00'])('a chosen future day becomes today when it comes: %s', (next) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-14T21:00') })
  const sleepUntil = (time: string) => {
    vi.setSystemTime(new Date(time))
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }
  const { result } = renderHook(() => useShownDay(false))
  act(() => result.current.setDate('2026-01-15'))
  expect(result.current.date).toBe('2026-01-15')
  sleepUntil(next)
  expect(result.current.date).toBe(next.slice(0, 10))
  sleepUntil('2026-01-17T08:00')
  expect(result.current.date).toBe('2026-01-17')
  vi.useRealTimers()
})

test('a page left open overnight shows the new day, and a form opened before midnight keeps its day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-14T23:50') })
  vi.spyOn(GoalsApi, 'getAll').mockResolvedValue([])
  vi.spyOn(TodosApi, 'getAllByDate').mockResolvedValue([])
  vi.spyOn(TodosApi, 'getAllByRange').mockResolvedValue([])
  const create = vi.spyOn(TodosApi, 'create').mockImplementation(async (_, todo) => todo as Todo)
  const view = createRef<TodosViewHandle>()
  const sleepUntil = (time: string) => {
    vi.setSystemTime(new Date(time))
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }
  const write = (title: string) => {
    fireEvent.change(screen.getByLabelText('标题'), { target: { value: title } })
    fireEvent.click(screen.getByRole('button', { name: '创建' }))
    return waitFor(() => expect(screen.queryByLabelText('标题')).toBeNull())
  }
  render(<TodosView ref={view} route="/todos" isActive />)
  await screen.findByText('今天还没有待办')
  act(() => view.current!.openCreate())
  sleepUntil('2026-01-15T00:10')
  await write('睡前')
  act(() => view.current!.openCreate())
  await write('早上')
  expect(create.mock.calls.map(([, { title, date }]) => [title, date])).toEqual([
    ['睡前', '2026-01-14'],
    ['早上', '2026-01-15'],
  ])
  expect(screen.queryByText('回到今天')).toBeNull()
  vi.useRealTimers()
})

import { fireEvent, render, screen } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { TodosView } from './TodosView'

test('a day that could not be loaded is not called empty, nor are todos of unknown goals passed over', async () => {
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

import { TodosApi, type Todo } from '@/services/TodosApi'
import { CountdownStore } from '../../focus/CountdownStore'
import { arrangeTodos, deleteTodo, saveTodo } from './todoActions'

test('a form sends only the fields it has changed, as others may be newer on another device', async () => {
  const todo = { id: 'a', title: '预约牙医', date: '2026-03-12', goalId: null, estimatedSeconds: null } as Todo
  const update = vi.spyOn(TodosApi, 'update').mockResolvedValue(todo)
  await saveTodo(todo, { title: '预约牙医', goalId: null, estimatedSeconds: 1200, pomodoroCount: null })
  expect(update).toHaveBeenCalledExactlyOnceWith(null, 'a', { estimatedSeconds: 1200 })
  await saveTodo(todo, { title: '预约牙医' })
  expect(update).toHaveBeenCalledOnce()
})

test('todos of a deleted goal can be sorted among those without a goal', async () => {
  const todoOf = (id: string, goalId: string | null) => ({ id, goalId, date: '2026-03-12', order: 0 }) as Todo
  const [swim, tidy, call] = [todoOf('swim', 'deleted'), todoOf('tidy', null), todoOf('call', null)]
  vi.spyOn(TodosApi, 'getAllByDate').mockResolvedValue([swim, tidy, call])
  const update = vi.spyOn(TodosApi, 'update')
  update.mockClear()
  const reorder = vi.spyOn(TodosApi, 'reorder').mockResolvedValue(undefined as never)
  await arrangeTodos(call, { goalId: null, order: [call, swim, tidy] })
  expect(update).not.toHaveBeenCalled()
  expect(reorder.mock.calls[0]![1].map(({ id }) => id)).toEqual(['call', 'swim', 'tidy'])
})

test('a todo that was synced and got a new id since it was shown still moves to where it was dropped', async () => {
  const todoOf = (id: string, order: number, clientId = id) =>
    ({ id, clientId, goalId: null, date: '2026-03-12', order }) as Todo
  const [tidy, call, swim] = [todoOf('tidy', 0), todoOf('call', 1), todoOf('local_1', 2, 'swim')]
  vi.spyOn(TodosApi, 'getAllByDate').mockResolvedValue([tidy, call, todoOf('s1', 2, 'swim')])
  const reorder = vi.spyOn(TodosApi, 'reorder').mockResolvedValue(undefined as never)
  reorder.mockClear()
  await arrangeTodos(swim, { goalId: null, order: [swim, tidy, call] })
  expect(reorder.mock.calls[0]![1].map(({ id }) => id)).toEqual(['s1', 'tidy', 'call'])
})

test('deleting a todo ends its own countdown, and no other', async () => {
  const todoOf = (id: string) => ({ id, goalId: null, date: '2026-03-12', order: 0 }) as Todo
  vi.spyOn(TodosApi, 'delete').mockResolvedValue(undefined as never)
  const { setSession, start } = CountdownStore.getState()
  setSession({ todoId: 'swim', todoTitle: '游泳' })
  start()
  await deleteTodo(todoOf('tidy'))
  expect(CountdownStore.getState().active).toBe(true)
  await deleteTodo(todoOf('swim'))
  expect(CountdownStore.getState().active).toBe(false)
})

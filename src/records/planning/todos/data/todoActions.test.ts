import { TodosApi, type Todo } from '@/services/TodosApi'
import { saveTodo } from './todoActions'

test('a form sends only what it has changed: the rest may be newer on another device', async () => {
  const todo = { id: 'a', title: '预约牙医', date: '2026-03-12', goalId: null, estimatedSeconds: null } as Todo
  const update = vi.spyOn(TodosApi, 'update').mockResolvedValue(todo)
  await saveTodo(todo, { title: '预约牙医', goalId: null, estimatedSeconds: 1200, pomodoroCount: null })
  expect(update).toHaveBeenCalledExactlyOnceWith(null, 'a', { estimatedSeconds: 1200 })
  await saveTodo(todo, { title: '预约牙医' })
  expect(update).toHaveBeenCalledOnce()
})

import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { Todo } from '@/services/TodosApi'
import { focusTodo, cacheTodoForFocus } from './focusTodo'

test('the focus page gets changes made in the list, and keeps the fields that lists do not have', async () => {
  const todo = { id: 'a', title: '写周报', goalId: 'work', createdAt: '2026-03-12T08:00:00Z' } as Todo
  const { key } = focusTodo('a')
  const shown = async () => (await readQueryCache(key))?.payload
  await writeQueryCache(key, { ...todo, goal: { id: 'work', title: '工作' }, pomodoros: [] })
  await cacheTodoForFocus({ ...todo, title: '写周记' })
  expect(await shown()).toMatchObject({ title: '写周记', goal: { title: '工作' }, pomodoros: [] })
  await cacheTodoForFocus({ ...todo, goalId: null })
  expect(await shown()).toMatchObject({ title: '写周报', goal: null })
  await cacheTodoForFocus({ ...todo, title: '', createdAt: '' })
  expect(await shown()).toMatchObject({ title: '写周报' })
})

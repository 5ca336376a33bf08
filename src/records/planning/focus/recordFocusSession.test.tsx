import { expect, test, vi } from 'vitest'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { TodosApi } from '@/services/TodosApi'
import { recordFocusSession } from './recordFocusSession'

test('a todo that was pushed during its focus is found under its new name', async () => {
  localStorage.setItem('userId', 'ann')
  const todo = await TodosApi.createStandalone({ title: '散步', date: '2026-03-12' })
  await todoRepository.remapLocalId(todo.id, 'named-by-the-server')
  const send = vi.spyOn(TodosApi, 'createSession').mockResolvedValue(undefined)
  await recordFocusSession(todo.id, { status: 'completed', mode: 'free', plannedSeconds: 60, actualSeconds: 60 })
  expect(send.mock.calls[0]![0]).toBe('named-by-the-server')
})

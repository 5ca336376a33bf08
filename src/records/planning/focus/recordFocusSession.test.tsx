import { expect, test, vi } from 'vitest'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { TodosApi } from '@/services/TodosApi'
import { recordFocusSession } from './recordFocusSession'

test("the session of a todo that was synced during its countdown is recorded under the server's id", async () => {
  localStorage.setItem('userId', 'ann')
  const todo = await TodosApi.createStandalone({ title: '散步', date: '2026-03-12' })
  await todoRepository.remapLocalId(todo.id, 'named-by-the-server')
  const send = vi.spyOn(TodosApi, 'createSession').mockResolvedValue(undefined)
  await recordFocusSession(todo.id, { status: 'completed', mode: 'free', plannedSeconds: 60, actualSeconds: 60 })
  expect(send.mock.calls[0]![0]).toBe('named-by-the-server')
})

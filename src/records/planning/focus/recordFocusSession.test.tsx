/*
 * Checks that a focus session survives when it can't be recorded at once. Sessions are recorded
 * against a test server that is told to fail, wait in the local outbox, and are sent by a second
 * step that the tests trigger themselves. Each test starts with empty local data and a newly
 * signed-in user.
 */
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { createTestServer } from '../../../../server/testServer'
import { recordFocusSession, sendWaitingFocus } from './recordFocusSession'

const server = createTestServer()
let userId: string

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await clearAllData()
  userId = (await signInTo(server)).id
})
afterEach(() => server.dispose())

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()
const record = (id: string, endedAt = minutesAgo(0)) =>
  recordFocusSession(
    { id, title: '散步' },
    { status: 'completed', mode: 'free', plannedSeconds: 60, actualSeconds: 60, endedAt },
  )
const sendWaiting = async () => {
  // Makes all waiting items due now, so that the test needn't wait for the next attempt.
  await db.outbox.toCollection().modify({ nextAt: 0 })
  return drainOutbox({ send: sendWaitingFocus })
}
const createTodo = () => apiClient.post<Todo>('/todos', { title: '散步', date: '2026-03-12' })

test.each([
  ['whose response was lost', { drop: true, applied: true }],
  ['that ended while the server failed', { status: 503 }],
  ['that ended after the sign-in had expired', { status: 401, code: 'TOKEN_REVOKED' }],
])('a session %s is sent later, and listed once, with the time at which it really ended', async (_, fault) => {
  const { id } = await createTodo()
  // Only the first request fails, so the second session below is recorded directly. In the case of
  // the lost response, the server has already applied the first one, and sending it again must not
  // list it twice.
  server.fail({ path: `/todos/${id}/sessions`, method: 'POST', times: 1, ...fault })
  const endedAt = minutesAgo(90)
  await record(id, endedAt)
  await record(id, minutesAgo(30))
  expect(await sendWaiting()).toMatchObject({ succeeded: [{ entity: 'focus-session' }] })
  // The session that arrived last is listed second, because it ended earlier. Its start is its end
  // minus the 60 seconds worked.
  expect(await TodosApi.getRecentSessions()).toMatchObject([
    { actualSeconds: 60 },
    { endedAt, startedAt: new Date(Date.parse(endedAt) - 60_000).toISOString() },
  ])
  expect(await db.outbox.count()).toBe(0)
})

test('the session of a todo that was created offline waits until the todo is synced', async () => {
  const todo = await todoRepository.createLocalTodo({ userId, title: '散步', date: '2026-03-12' } as never)
  await record(todo.id)
  expect(await sendWaiting()).toMatchObject({ succeeded: [], dead: [] })
  const { id } = await createTodo()
  // From now on the local id resolves to the server's id, under which the waiting session is then
  // recorded.
  await todoRepository.remapLocalId(todo.id, id)
  await sendWaiting()
  expect(server.records('focusSessions', userId)).toMatchObject([{ todoId: id }])
})

test('the session of a todo that another device has deleted is dropped without an error', async () => {
  const { id } = await createTodo()
  server.fail({ path: `/todos/${id}/sessions`, method: 'POST', times: 1, status: 503 })
  await record(id)
  await apiClient.delete(`/todos/${id}`)
  expect(await sendWaiting()).toMatchObject({ dead: [] })
  expect(await db.outbox.count()).toBe(0)
})

import { useSyncStatusStore } from '@/core/base/syncStatusStore'
import { apiClient } from '@/core/http/apiClient'
import { clearAllData, db } from '@/localdata/db'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { createTestServer } from '../../server/testServer'
import { SyncEngineService } from './SyncEngine'

const waits: number[] = []
const engine = new SyncEngineService({
  wait: async (ms) => void waits.push(ms),
  nextPassMs: 2 ** 30,
})
let server: ReturnType<typeof createTestServer>

beforeEach(async () => {
  waits.length = 0
  useSyncStatusStore.getState().reset()
  await clearAllData()
  server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof server.fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
})

const userId = () => localStorage.getItem('userId')!
const createGoal = (title = '跑步') => goalRepository.create({ title })
const createTodo = (goalId: string | null) =>
  todoRepository.createLocalTodo({
    userId: userId(),
    goalId,
    title: '买跑鞋',
    date: '2024-05-01',
    time: null,
    completed: true,
    order: 0,
  })

test('a goal and its todo arrive in one pass, the todo under the goal as the server knows it', async () => {
  const goal = await createGoal()
  await createTodo(goal.id)
  await engine.sync()
  const [sentGoal] = server.records<{ id: string }>('goals', userId())
  expect(server.records('todos', userId())).toMatchObject([{ goalId: sentGoal!.id, title: '买跑鞋', completed: true }])
  expect(await db.syncQueue.count()).toBe(0)
  expect(useSyncStatusStore.getState()).toMatchObject({ pendingCount: 0, syncState: 'idle' })
})

test('it waits 1, 3, 10 and 30 s, gives up at the fifth failure, and what was given up stays visible', async () => {
  await createGoal()
  server.fail({ path: '/goals', method: 'POST', status: 500, message: '坏了' })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  expect(waits).toEqual([1_000, 3_000, 10_000, 30_000])
  expect(await engine.getQueueSummary()).toMatchObject({ total: 0, dead: 1 })
  expect(await engine.listDeadItems()).toMatchObject([{ lastError: '坏了', retryCount: 5 }])
  expect(useSyncStatusStore.getState().error).toBe('坏了')
})

test.each([
  ['an expired login', { status: 401, code: 'TOKEN_EXPIRED' }],
  ['a lost connection', { drop: true }],
])('%s ends the pass and costs no record a try', async (_, fault) => {
  await createGoal('一')
  await createGoal('二')
  server.fail({ path: '/goals', method: 'POST', times: 1, ...fault })
  await engine.sync()
  expect(await engine.getQueueSummary()).toMatchObject({ total: 2, dead: 0 })
  expect(waits).toEqual([])
  await engine.sync()
  expect(server.records('goals', userId())).toHaveLength(2)
})

test("another user's changes wait for their owner", async () => {
  const owner = userId()
  await createGoal()
  localStorage.setItem('userId', 'somebody')
  await engine.sync()
  expect(server.records('goals', owner)).toHaveLength(0)
  localStorage.setItem('userId', owner)
  await engine.sync()
  expect(server.records('goals', owner)).toHaveLength(1)
})

test('a pull that fails takes nothing of the device for the server’s', async () => {
  const goal = await createGoal()
  server.fail({ path: '/goals', method: 'GET', status: 500 })
  await engine.pullFromServer(userId())
  expect(await goalRepository.getById(goal.id)).toMatchObject({ syncStatus: 'pending' })
  expect(useSyncStatusStore.getState().syncState).toBe('error')
})

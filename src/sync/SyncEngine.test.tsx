import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { clearAllData, db } from '@/localdata/db'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { MessageApi } from '@/services/MessageApi'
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
const todo = (goalId: string | null) => ({
  userId: userId(),
  goalId,
  title: '买跑鞋',
  date: '2024-05-01',
  time: null,
  completed: true,
  order: 0,
})
const createTodo = (goalId: string | null) => todoRepository.createLocalTodo(todo(goalId))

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
  expect(useSyncStatusStore.getState()).toMatchObject({ error: '坏了', syncState: 'idle' })
})

test('key results written here take the ids that the server gives them', async () => {
  const goal = await goalRepository.create({ title: '跑步', keyResults: [{ text: '五公里' }] })
  await engine.sync()
  await goalRepository.update(goal.id, { keyResults: [{ text: '五公里' }, { text: '十公里' }] })
  await engine.sync()
  const [sent] = server.records<{ id: string; keyResults: { id: string }[] }>('goals', userId())
  const ids = sent!.keyResults.map(({ id }) => id)
  expect((await goalRepository.getKeyResults(sent!.id)).map(({ id }) => id)).toEqual(ids)
  expect((await db.keyResults.toCollection().primaryKeys()).sort()).toEqual([...ids].sort())
})

test('what was changed after a create whose answer was lost arrives with the next try', async () => {
  const date = new Date('2024-05-01T04:00:00Z')
  const loseAnswer = async (path: string) => {
    server.fail({ path, method: 'POST', times: 1, drop: true, applied: true })
    await engine.sync()
  }
  const diary = await diaryRepository.create({ content: '海边', date })
  await loseAnswer('/diaries')
  await diaryRepository.update(diary.id, { mood: '开心' })
  const goal = await createGoal()
  await loseAnswer('/goals')
  await goalRepository.update(goal.id, { why: '健康' })
  const { id } = await createTodo(null)
  await loseAnswer('/todos')
  await todoRepository.updateLocalTodo(id, { time: '08:00' })
  await engine.sync()
  const arrived = ['diaries', 'goals', 'todos'].map((table) => server.records(table, userId()))
  expect(arrived).toMatchObject([[{ mood: '开心' }], [{ why: '健康' }], [{ time: '08:00' }]])
})

test('a workout planned without a link stays a workout', async () => {
  await todoRepository.createLocalTodo({ ...todo(null), type: 'workout', workoutPlanId: 'w1' })
  await engine.sync()
  const workout = { type: 'workout', workoutPlanId: 'w1' }
  expect([server.records('todos', userId()), await db.todos.toArray()]).toMatchObject([[workout], [workout]])
})

test('jottings older than those that the server lists stay, also while one of these waits for its deletion', async () => {
  const write = (at: number) => MessageApi.createText({ content: String(at), source: 'daily_note' })
  const notes = []
  for (let at = 0; at <= 200; at += 1) notes.push(await write(at))
  await noteMessageRepository.delete(notes[200]!.id)
  await engine.pullFromServer(userId())
  expect(await noteMessageRepository.getById(notes[0]!.id)).toMatchObject({ content: '0' })
})

test("an edited jotting keeps its words until they are sent; once given up, it is the server's again", async () => {
  const jotting = await MessageApi.createText({ content: '旧', source: 'daily_note' })
  await noteMessageRepository.updateContentLocal(jotting.id, '新')
  const read = async () => (await noteMessageRepository.getById(jotting.id))?.content
  await engine.pullFromServer(userId())
  expect(await read()).toBe('新')
  await db.syncQueue.toCollection().modify({ dead: true })
  await engine.clearDeadItems()
  await engine.pullFromServer(userId())
  expect(await read()).toBe('旧')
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

test('whoever signs in during a pass gets nothing of what is left of it', async () => {
  const owner = userId()
  await createGoal('一')
  await createGoal('二')
  vi.stubGlobal('fetch', async (...request: Parameters<typeof server.fetch>) => {
    const answer = await server.fetch(...request)
    localStorage.setItem('userId', 'somebody')
    return answer
  })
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

test('what is queued while the link holds goes with the next look through the queue, unless the server is down', async () => {
  const monitor = vi.spyOn(networkStatusMonitor, 'get')
  monitor.mockReturnValue({ ...networkStatusMonitor.get(), state: 'degraded' })
  const running = new SyncEngineService({ nextPassMs: 10 })
  await running.initialize()
  await running.sync()
  await createGoal()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(server.records('goals', userId())).toHaveLength(0)
  monitor.mockRestore()
  await vi.waitFor(() => expect(server.records('goals', userId())).toHaveLength(1))
})

import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { GoalsApi } from '@/services/GoalsApi'
import { JottingsApi } from '@/services/JottingsApi'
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
  await signInTo(server)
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

test('a goal and its todo are sent in one pass, and the todo gets the goal’s server id', async () => {
  const goal = await createGoal()
  await createTodo(goal.id)
  await engine.sync()
  const [sentGoal] = server.records<{ id: string }>('goals', userId())
  expect(server.records('todos', userId())).toMatchObject([{ goalId: sentGoal!.id, title: '买跑鞋', completed: true }])
  expect(await db.syncQueue.count()).toBe(0)
  expect(useSyncStatusStore.getState()).toMatchObject({ pendingCount: 0, syncState: 'idle' })
})

test('a refused change is sent again after 1, 3, 10 and 30 s, given up after the fifth refusal, and can be requeued', async () => {
  await createGoal()
  server.fail({ path: '/goals', method: 'POST', status: 400, message: '坏了' })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  expect(waits).toEqual([1_000, 3_000, 10_000, 30_000])
  expect(await engine.getQueueSummary()).toMatchObject({ total: 0, dead: 1 })
  expect(await engine.listDeadItems()).toMatchObject([{ lastError: '坏了', retryCount: 5 }])
  expect(useSyncStatusStore.getState()).toMatchObject({ error: '坏了', syncState: 'idle', givenUpCount: 1 })
  server.dispose()
  await engine.requeueDeadItems()
  await engine.sync()
  expect(server.records('goals', userId())).toHaveLength(1)
  expect(useSyncStatusStore.getState()).toMatchObject({ givenUpCount: 0, pendingCount: 0 })
})

test('server errors don’t count as refusals, and an edit revives a change that was given up', async () => {
  const { id } = await createGoal()
  const mend = server.fail({ path: '/goals', method: 'POST', status: 503 })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  expect(await engine.getQueueSummary()).toMatchObject({ total: 1, dead: 0 })
  mend()
  await db.syncQueue.toCollection().modify({ dead: true })
  await engine.sync()
  expect(server.records('goals', userId())).toHaveLength(0)
  await goalRepository.update(id, { why: '健康' })
  for (let pass = 0; pass < 2; pass += 1) await engine.sync()
  expect(server.records('goals', userId())).toMatchObject([{ title: '跑步', why: '健康' }])
})

test('a record that can’t be sent doesn’t block the others', async () => {
  await diaryRepository.create({ content: '海边', date: new Date() })
  await createGoal()
  server.fail({ path: '/diaries', method: 'POST', drop: true })
  await engine.sync()
  expect(server.records('goals', userId())).toHaveLength(1)
  expect(await engine.getQueueSummary()).toMatchObject({ total: 1, dead: 0, byType: { diary: 1 } })
})

test('an edit that had to be sent again does not undo a later one', async () => {
  const { id } = await diaryRepository.create({ content: '一', date: new Date() })
  await engine.sync()
  await diaryRepository.update(id, { content: '二' })
  let isFirst = true
  vi.stubGlobal('fetch', async (...request: Parameters<typeof server.fetch>) => {
    if (!isFirst) return server.fetch(...request)
    isFirst = false
    await diaryRepository.update(id, { content: '三' })
    return Response.json({}, { status: 503 })
  })
  for (let pass = 0; pass < 2; pass += 1) await engine.sync()
  expect(server.records('diaries', userId())).toMatchObject([{ content: '三' }])
})

test('an offline edit of a diary is merged with the text of another device, even after a lost response', async () => {
  const { id } = await diaryRepository.create({ content: '第一段。\n第二段。', date: new Date() })
  await engine.sync()
  const [diary] = server.records<{ id: string }>('diaries', userId())
  await diaryRepository.update(id, { content: '第一段改了。\n第二段。' })
  await apiClient.put(`/diaries/${diary!.id}`, { content: '第一段。\n第二段也改了。' })
  server.fail({ path: '/diaries', method: 'PUT', times: 1, drop: true, applied: true })
  await engine.sync()
  await diaryRepository.update(id, { content: '第一段又改了。\n第二段。' })
  await engine.sync()
  const merged = { content: '第一段又改了。\n第二段也改了。' }
  expect(server.records('diaries', userId())).toMatchObject([merged])
  expect(await diaryRepository.getById(id)).toMatchObject(merged)
})

test('a photo that the server refuses doesn’t block the text of its diary, and is not lost', async () => {
  const { id: photo } = await fileStorageService.saveFile(new Blob(['a'], { type: 'image/png' }), 'image')
  const { id } = await diaryRepository.create({ content: '海边', date: new Date(), images: [{ id: photo, url: '' }] })
  server.fail({ path: '/upload', status: 413 })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  await diaryRepository.update(id, { content: '海边起雾' })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  expect(server.records('diaries', userId())).toMatchObject([{ content: '海边起雾', imageIds: [] }])
  expect(await engine.getQueueSummary()).toMatchObject({ total: 0, dead: 1 })
  server.dispose()
  await engine.requeueDeadItems()
  await engine.sync()
  expect(server.records('diaries', userId())).toMatchObject([{ imageIds: [expect.any(String)] }])
})

test.each([
  ['accepts', 2],
  ['refuses', 1],
])('a photo from another device is kept when the server %s the photo from this device', async (answer, count) => {
  const { id } = await diaryRepository.create({ content: '海边', date: new Date() })
  await engine.sync()
  const { id: photo } = await fileStorageService.saveFile(new Blob(['a'], { type: 'image/png' }), 'image')
  await diaryRepository.update(id, { images: [{ id: photo, url: '' }] })
  const { id: serverId } = server.records<{ id: string }>('diaries', userId())[0]!
  const { id: theirs } = server.world.records.table('media').insert(userId(), { type: 'image', filename: 'b', size: 1 })
  await fromOtherDevice('PUT', `/diaries/${serverId}`, { imageIds: [theirs] })
  if (answer === 'refuses') server.fail({ path: '/upload', status: 413 })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  await diaryRepository.update(id, { content: '海边起雾' })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  const imageIds = [theirs, expect.any(String)].slice(0, count)
  expect(server.records('diaries', userId())).toMatchObject([{ content: '海边起雾', imageIds }])
})

test('todos wait for a goal that the server refuses, without being given up themselves', async () => {
  const goal = await createGoal()
  await createTodo(goal.id)
  server.fail({ path: '/goals', method: 'POST', status: 400, times: 5 })
  for (let pass = 0; pass < 6; pass += 1) await engine.sync()
  expect(await engine.listDeadItems()).toMatchObject([{ entityType: 'goal' }])
  expect(useSyncStatusStore.getState()).toMatchObject({ pendingCount: 1, givenUpCount: 1 })
  await engine.requeueDeadItems()
  await engine.sync()
  const [sentGoal] = server.records<{ id: string }>('goals', userId())
  expect(server.records('todos', userId())).toMatchObject([{ goalId: sentGoal!.id }])
})

test('a record whose change was given up and discarded is sent when it is edited again', async () => {
  const { id } = await createGoal()
  await db.syncQueue.toCollection().modify({ dead: true })
  await engine.clearDeadItems()
  await goalRepository.update(id, { why: '健康' })
  await engine.sync()
  expect(server.records('goals', userId())).toMatchObject([{ why: '健康' }])
})

/** Runs `task` once, after the server has handled a request and before this device gets the response. */
function beforeAnswer(path: string, task: () => Promise<unknown>, method?: string): void {
  let isDone = false
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const answer = await server.fetch(url, init)
    if (!isDone && url.includes(path) && (!method || init?.method === method)) {
      isDone = true
      await task()
    }
    return answer
  })
}

/** Sends a request from another device of the same user. */
async function fromOtherDevice<T>(method: string, path: string, body?: object): Promise<T> {
  const headers = { Authorization: `Bearer ${apiClient.getToken()}`, 'Content-Type': 'application/json' }
  const answer = await server.fetch(`/api${path}`, { method, headers, ...(body && { body: JSON.stringify(body) }) })
  return answer.json() as Promise<T>
}

test('when two devices change different fields of a todo, both end with all changes', async () => {
  const { id } = await createTodo(null)
  await engine.sync()
  const serverId = server.records<{ id: string }>('todos', userId())[0]!.id
  await todoRepository.updateLocalTodo(id, { completed: false })
  await fromOtherDevice('PUT', `/todos/${serverId}`, { title: '买两双跑鞋', date: '2024-05-02' })
  await engine.sync()
  const both = { title: '买两双跑鞋', date: '2024-05-02', completed: false }
  expect(server.records('todos', userId())).toMatchObject([both])
  expect(await db.todos.toArray()).toMatchObject([{ ...both, syncStatus: 'synced' }])
})

test('a pull keeps an unsent change and updates the other fields; a later change by another device wins', async () => {
  const { id } = await createTodo(null)
  await engine.sync()
  const serverId = (await todoRepository.getServerId(id))!
  await todoRepository.updateLocalTodo(id, { title: '这里' })
  await fromOtherDevice('PUT', `/todos/${serverId}`, { date: '2024-05-02' })
  await engine.pullFromServer(userId())
  expect(await db.todos.toArray()).toMatchObject([{ title: '这里', date: '2024-05-02', syncStatus: 'pending' }])

  // The server stores this device's title. Then another device changes the title, and this device pulls it, all before
  // this device gets the response to its own change.
  beforeAnswer('/todos', async () => {
    await fromOtherDevice('PUT', `/todos/${serverId}`, { title: '那里' })
    await engine.pullFromServer(userId())
  })
  await engine.sync()
  expect(await db.todos.toArray()).toMatchObject([{ title: '那里', syncStatus: 'synced' }])
})

test.each([
  ['diary', () => diaryRepository.create({ content: '海边', date: new Date() }), '/diaries', () => db.diaries],
  ['goal', () => createGoal(), '/goals', () => db.goals],
  ['todo', () => createTodo(null), '/todos', () => db.todos],
])('a new %s whose response was lost is not duplicated, and can be deleted', async (_, create, path, table) => {
  const { id } = await create()
  server.fail({ path, method: 'POST', times: 1, drop: true, applied: true })
  await engine.sync()
  await engine.pullFromServer(userId())
  expect(await table().count()).toBe(1)
  const repository = { '/diaries': diaryRepository, '/goals': goalRepository, '/todos': todoRepository }[path]!
  await repository.delete(id)
  await engine.sync()
  await engine.pullFromServer(userId())
  expect([await table().count(), await db.syncQueue.count()]).toEqual([0, 0])
})

test('a goal that was completed before its first push stays completed if the connection breaks after its creation', async () => {
  const { id } = await createGoal()
  await goalRepository.complete(id)
  server.fail({ path: '/goals', method: 'PUT', times: 1, drop: true })
  server.fail({ path: '/healthz', times: 1, drop: true })
  await engine.sync()
  await engine.pullFromServer(userId())
  expect(await db.goals.toArray()).toMatchObject([{ isActive: false }])
  await engine.sync()
  expect(server.records('goals', userId())).toMatchObject([{ isActive: false }])
})

test('a new record whose response was lost disappears here after another device has deleted it', async () => {
  await createGoal()
  server.fail({ path: '/goals', method: 'POST', times: 1, drop: true, applied: true })
  await engine.sync()
  const { id } = server.records<{ id: string }>('goals', userId())[0]!
  await fromOtherDevice('DELETE', `/goals/${id}`)
  await engine.sync()
  expect([await db.goals.count(), await db.syncQueue.count()]).toEqual([0, 0])
})

test('a jotting that is written during a pull is kept', async () => {
  beforeAnswer('/messages?', () => JottingsApi.createText({ content: '新' }))
  await engine.pullFromServer(userId())
  expect(await db.noteMessages.toArray()).toMatchObject([{ content: '新' }])
})

test('key results that were created on this device get their server ids after the push', async () => {
  const goal = await goalRepository.create({ title: '跑步', keyResults: [{ text: '五公里' }] })
  await engine.sync()
  await goalRepository.update(goal.id, { keyResults: [{ text: '五公里' }, { text: '十公里' }] })
  await engine.sync()
  const [sent] = server.records<{ id: string; keyResults: { id: string }[] }>('goals', userId())
  const ids = sent!.keyResults.map(({ id }) => id)
  expect((await goalRepository.getKeyResults(sent!.id)).map(({ id }) => id)).toEqual(ids)
  expect((await db.keyResults.toCollection().primaryKeys()).sort()).toEqual([...ids].sort())
})

describe('key results changed on two devices', () => {
  type Sent = { id: string; keyResults: { id: string; text: string; completed: boolean }[] }
  const atServer = () => server.records<Sent>('goals', userId())[0]!
  const shown = ({ keyResults }: Pick<Sent, 'keyResults'>) =>
    keyResults.map(({ text, completed }) => `${completed ? '✓' : ''}${text}`)
  let goal: Sent

  beforeEach(async () => {
    await goalRepository.create({ title: '跑步', keyResults: [{ text: '一' }, { text: '二' }, { text: '三' }] })
    await engine.sync()
    goal = atServer()
  })

  test('a tick that the user removes again stays removed, even if the response to the tick was lost', async () => {
    const [one, two] = goal.keyResults
    const tick = (id: string, completed: boolean) => goalRepository.updateKeyResult(goal.id, id, { completed })
    await tick(one!.id, true)
    const mend = server.fail({ path: '/goals', method: 'PUT', drop: true, applied: true })
    await engine.sync()
    mend()
    expect(shown(atServer())).toEqual(['✓一', '二', '三'])
    await tick(one!.id, false)
    await tick(two!.id, true)
    await engine.sync()
    expect(shown(atServer())).toEqual(['一', '✓二', '三'])
    expect(await db.syncQueue.count()).toBe(0)
  })

  test('an offline tick doesn’t undo the changes of another device', async () => {
    const [one, two, three] = goal.keyResults
    await goalRepository.updateKeyResult(goal.id, one!.id, { completed: true })
    const others = [{ ...three!, completed: true }, { ...one!, text: '第一' }, { text: '四' }]
    await fromOtherDevice('PUT', `/goals/${goal.id}`, { keyResults: others })
    // The user ticked a key result in the list as it was before this pull. If the sync compared that list with the new
    // one, it would undo the changes of the other device.
    await engine.pullFromServer(userId())
    await goalRepository.update(goal.id, { why: '健康' })
    await engine.sync()
    expect(shown(atServer())).toEqual(['✓三', '✓第一', '四'])
    expect(shown((await goalRepository.find(goal.id))!)).toEqual(['✓三', '✓第一', '四'])
    expect(atServer().keyResults.some(({ id }) => id === two!.id)).toBe(false)
  })

  test('removed, renamed and added key results reach the server only once, even after a lost response', async () => {
    const [one, , three] = goal.keyResults
    await goalRepository.update(goal.id, { keyResults: [{ ...one!, text: '第一' }, three!, { text: '五' }] })
    await fromOtherDevice('PATCH', `/goals/${goal.id}/key-results/${three!.id}`, { completed: true })
    server.fail({ path: '/goals', method: 'PUT', times: 1, drop: true, applied: true })
    await engine.sync()
    await engine.sync()
    expect(shown(atServer())).toEqual(['第一', '✓三', '五'])
  })

  test('a change that is made while another one is being sent is sent afterwards', async () => {
    const [one, two] = goal.keyResults
    await goalRepository.addKeyResult(goal.id, '四')
    const changeBoth = async () => {
      await goalRepository.updateKeyResult(goal.id, one!.id, { completed: true })
      await fromOtherDevice('PATCH', `/goals/${goal.id}/key-results/${two!.id}`, { completed: true })
    }
    beforeAnswer(`/goals/${goal.id}`, changeBoth, 'PUT')
    await engine.sync()
    await engine.sync()
    expect(shown(atServer())).toEqual(['✓一', '✓二', '三', '四'])
    expect(await db.syncQueue.count()).toBe(0)
  })
})

test('edits after a creation whose response was lost are sent with the next attempt', async () => {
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

test('a workout that was planned offline stays a workout', async () => {
  await todoRepository.createLocalTodo({ ...todo(null), type: 'workout', workoutPlanId: 'w1' })
  await engine.sync()
  const workout = { type: 'workout', workoutPlanId: 'w1' }
  expect([server.records('todos', userId()), await db.todos.toArray()]).toMatchObject([[workout], [workout]])
})

test('a goal whose creation failed because of the connection is sent later with its reminder', async () => {
  const reminder = { reminderEnabled: true, reminderTime: '21:00' }
  server.fail({ path: '/goals', times: 1, drop: true })
  await GoalsApi.create({ title: '跑步', ...reminder })
  await engine.sync()
  expect(server.records('goals', userId())).toMatchObject([reminder])
})

test('a pull keeps jottings that are older than the server’s list, even if a newer one is waiting for its deletion', async () => {
  const write = (at: number) => JottingsApi.createText({ content: String(at) })
  const notes = []
  for (let at = 0; at <= 200; at += 1) notes.push(await write(at))
  await noteMessageRepository.delete(notes[200]!.id)
  await engine.pullFromServer(userId())
  expect(await noteMessageRepository.getById(notes[0]!.id)).toMatchObject({ content: '0' })
})

test('an edited jotting keeps its text until it is sent; if the edit is discarded, it gets the server’s text again', async () => {
  const jotting = await JottingsApi.createText({ content: '旧' })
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
])('%s ends the pass, and doesn’t count as a refusal of a record', async (_, fault) => {
  await createGoal('一')
  await createGoal('二')
  server.fail({ path: '/goals', method: 'POST', times: 1, ...fault })
  server.fail({ path: '/healthz', drop: true })
  await engine.sync()
  expect(await engine.getQueueSummary()).toMatchObject({ total: 2, dead: 0 })
  expect(waits).toEqual([])
  await engine.sync()
  expect(server.records('goals', userId())).toHaveLength(2)
})

test('changes of another user are only sent when that user signs in again', async () => {
  const owner = userId()
  await createGoal()
  localStorage.setItem('userId', 'somebody')
  await engine.sync()
  expect(server.records('goals', owner)).toHaveLength(0)
  expect(await engine.getQueueSummary()).toMatchObject({ total: 0, dead: 0 })
  localStorage.setItem('userId', owner)
  await engine.sync()
  expect(server.records('goals', owner)).toHaveLength(1)
})

test('if another user signs in during a pass, the remaining changes are not sent', async () => {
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

test('a failed pull doesn’t mark unsent records as synced', async () => {
  const goal = await createGoal()
  server.fail({ path: '/goals', method: 'GET', status: 500 })
  await engine.pullFromServer(userId())
  expect(await goalRepository.getById(goal.id)).toMatchObject({ syncStatus: 'pending' })
  expect(useSyncStatusStore.getState().syncState).toBe('error')
})

test('a pull that failed because of a server error is repeated automatically', async () => {
  await fromOtherDevice('POST', '/todos', { title: '买跑鞋', date: '2024-05-01' })
  server.fail({ path: '/todos', method: 'GET', times: 1, status: 503 })
  await new SyncEngineService({ nextPassMs: 10 }).pullFromServer(userId())
  expect(useSyncStatusStore.getState().syncState).toBe('error')
  await vi.waitFor(async () => expect(await db.todos.toArray()).toMatchObject([{ title: '买跑鞋' }]))
})

test('a pull of the previous user that fails late doesn’t cancel the scheduled pull of the current user', async () => {
  const owner = userId()
  server.fail({ path: '/todos', method: 'GET', userId: owner, delay: 300, status: 503 })
  const running = new SyncEngineService({ nextPassMs: 600 })
  const late = running.pullFromServer(owner)
  await new Promise((resolve) => setTimeout(resolve, 20))
  const { token, user } = await server.signIn('13900000000')
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  await fromOtherDevice('POST', '/todos', { title: '买跑鞋', date: '2024-05-01' })
  server.fail({ path: '/todos', method: 'GET', userId: user.id, times: 1, status: 503 })
  await running.pullFromServer(user.id)
  await late
  await vi.waitFor(async () => expect(await db.todos.toArray()).toMatchObject([{ title: '买跑鞋' }]))
})

test('a pull that was started offline runs when the connection is back', async () => {
  await fromOtherDevice('POST', '/todos', { title: '买跑鞋', date: '2024-05-01' })
  networkStatusMonitor.holdOffline(true)
  await engine.pullFromServer(userId())
  networkStatusMonitor.holdOffline(false)
  await vi.waitFor(async () => expect(await db.todos.toArray()).toMatchObject([{ title: '买跑鞋' }]))
})

test('after a short interruption, changes are sent much sooner than after a long one', async () => {
  // The goal is sent again after about two seconds. If it were only sent after `nextPassMs`, the test would time out.
  const running = new SyncEngineService({ nextPassMs: 30_000 })
  await running.initialize()
  await running.sync()
  server.fail({ path: '/goals', method: 'POST', times: 1, drop: true })
  await createGoal()
  await running.sync()
  expect(server.records('goals', userId())).toHaveLength(0)
  await vi.waitFor(() => expect(server.records('goals', userId())).toHaveLength(1))
})

test('changes that are queued while online are sent with the next pass, but not while the server is down', async () => {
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

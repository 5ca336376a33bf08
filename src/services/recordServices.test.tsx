import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { clearAllData, db } from '@/localdata/db'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { createTestServer } from '../../server/testServer'
import { DiariesApi, STAR_INSIGHT_TAG } from './DiariesApi'
import { GROWTH_AWARD_EVENT } from './dispatchGrowthAward'
import { GoalsApi } from './GoalsApi'
import { JottingsApi } from './JottingsApi'
import { MessageApi } from './MessageApi'
import { TodosApi, type Todo } from './TodosApi'

const server = createTestServer()
const answer = (input: RequestInfo | URL, init?: RequestInit) => server.fetch(input, init)
const requests = vi.fn(answer)
const awards = vi.fn()
window.addEventListener(GROWTH_AWARD_EVENT, (event) => awards((event as CustomEvent).detail))
let userId: string
let phone = 13800000000

beforeAll(() => {
  appLogger.enableConsoleLog = false
})

beforeEach(async () => {
  localStorage.clear()
  vi.stubGlobal('fetch', requests)
  await clearAllData()
  const { token, user } = await server.signIn(String(phone++))
  userId = user.id
  apiClient.setToken(token)
  localStorage.setItem('userId', userId)
  awards.mockClear()
})

afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
  requests.mockReset().mockImplementation(answer)
})

const setOnline = (isOnline: boolean) => vi.spyOn(networkService, 'getStatus').mockReturnValue(isOnline)
const queue = () => db.syncQueue.toArray()
const atServer = (table: string) => server.records(table, userId)
const diary = (content: string, date = '2024-05-01T12:00:00.000Z') => ({ content, date })
const todo = (title: string) => ({ title, date: '2024-05-01' })

describe('when the server can’t be reached', () => {
  test.each([
    ['a failing server', { status: 500 }],
    ['a lost connection', { drop: true }],
  ])('after %s, reading returns the local copies; after a refusal it fails', async (_, fault) => {
    await GoalsApi.create({ title: '跑步' })
    server.fail({ path: '/goals', times: 1, ...fault })
    expect(await GoalsApi.getAll()).toMatchObject([{ title: '跑步' }])
    server.fail({ path: '/goals', times: 1, status: 400 })
    await expect(GoalsApi.getAll()).rejects.toMatchObject({ status: 400 })
  })

  test('offline and without copies, reading any list fails with a clear message', async () => {
    setOnline(false)
    for (const read of [
      () => DiariesApi.getAll(),
      () => DiariesApi.getPage(1, 10),
      () => DiariesApi.search('海'),
      () => GoalsApi.getAll(),
      () => TodosApi.getAllByDate('2024-05-01'),
      () => JottingsApi.getRecent(),
    ])
      await expect(read()).rejects.toThrow('网络不可用，且无本地缓存')
    expect(requests).not.toHaveBeenCalled()
  })

  test('a todo whose request hangs is stored on this device after ten seconds', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    requests.mockImplementation(
      (_, init) => new Promise((_resolve, reject) => init!.signal!.addEventListener('abort', reject)),
    )
    const made = TodosApi.createStandalone(todo('跑步'))
    await vi.waitFor(() => expect(requests).toHaveBeenCalled())
    vi.advanceTimersByTime(10_000)
    vi.useRealTimers()
    expect(await made).toMatchObject({ title: '跑步' })
    expect(await queue()).toMatchObject([{ action: 'create', mayHaveArrived: true }])
  })

  test('a push never falls back to this device', async () => {
    server.fail({ path: '/', status: 503 })
    await expect(GoalsApi.create({ title: '跑步' }, { serverOnly: true })).rejects.toMatchObject({ status: 503 })
    await expect(JottingsApi.createText({ content: '想法' }, { queueOffline: false })).rejects.toMatchObject({
      status: 503,
    })
    expect([await db.goals.count(), await db.noteMessages.count(), await queue()]).toEqual([0, 0, []])
  })

  test('an offline page of diaries neither contains nor counts star insights', async () => {
    setOnline(false)
    for (let day = 10; day < 35; day++)
      await DiariesApi.create(diary(String(day), new Date(2024, 4, day).toISOString()))
    await DiariesApi.create({ ...diary('星图'), tags: [STAR_INSIGHT_TAG] })
    const page = await DiariesApi.getPage(2, 10)
    expect(page.data.map((each) => each.content)).toEqual('24 23 22 21 20 19 18 17 16 15'.split(' '))
    expect(page).toMatchObject({ total: 25, hasMore: true })
    expect(await DiariesApi.getPage(3, 10)).toMatchObject({ data: { length: 5 }, hasMore: false })
  })
})

describe('a write', () => {
  test('stores no local copy if the record was deleted before the response came', async () => {
    const { id } = await TodosApi.createStandalone(todo('跑步'))
    let arrive = () => undefined as void
    const arrived = new Promise<void>((resolve) => (arrive = resolve))
    requests.mockImplementationOnce(async (...request) => {
      const saved = await answer(...request)
      await arrived
      return saved
    })
    const saving = TodosApi.update(null, id, { completed: true })
    await vi.waitFor(() => expect(atServer('todos')).toMatchObject([{ completed: true }]))
    await TodosApi.delete(null, id)
    arrive()
    await saving
    expect(await db.todos.toArray()).toEqual([])
  })

  test('succeeds even if its local copy can’t be stored', async () => {
    vi.spyOn(diaryRepository, 'importFromServer').mockRejectedValue(new TypeError('Failed to fetch'))
    expect(await DiariesApi.create(diary('海边'))).toMatchObject({ content: '海边' })
    expect([atServer('diaries').length, await queue()]).toEqual([1, []])
  })

  test('stores nothing on this device if its user has signed out meanwhile', async () => {
    requests.mockImplementation(async (...request) => {
      const response = await answer(...request)
      localStorage.setItem('userId', 'someone else')
      return response
    })
    await Promise.all([DiariesApi.create(diary('我的')), JottingsApi.createText({ content: '我的' })])
    expect([await db.diaries.count(), await db.noteMessages.count()]).toEqual([0, 0])

    localStorage.setItem('userId', userId)
    requests.mockImplementation(async () => {
      localStorage.setItem('userId', 'someone else')
      throw new TypeError('Failed to fetch')
    })
    await expect(TodosApi.createStandalone(todo('我的'))).rejects.toThrow('未登录，无法离线创建待办')
  })

  test('is not undone by an older edit that is still queued', async () => {
    const { id } = await TodosApi.createStandalone(todo('跑步'))
    server.fail({ path: '/todos', times: 1, status: 503 })
    await TodosApi.update(null, id, { title: '慢跑' })
    await TodosApi.update(null, id, { date: '2024-05-02' })
    expect(await queue()).toMatchObject([
      { action: 'update', changed: ['title', 'date'], payload: { title: '慢跑', date: '2024-05-02' } },
    ])
  })

  test('fails if it has to be queued behind an older edit and the device’s storage is full', async () => {
    const { id } = await TodosApi.createStandalone(todo('跑步'))
    server.fail({ path: '/todos', times: 1, status: 503 })
    await TodosApi.update(null, id, { title: '慢跑' })
    vi.spyOn(db.syncQueue, 'put').mockRejectedValue(new DOMException('full', 'QuotaExceededError'))
    await expect(TodosApi.update(null, id, { title: '快跑' })).rejects.toThrow('full')
  })

  test('wins over an earlier one of the same todo that is still running and then fails', async () => {
    let turn: Promise<unknown> = Promise.resolve()
    const request = (_: string, task: () => Promise<unknown>) => (turn = turn.then(task))
    Object.defineProperty(navigator, 'locks', { configurable: true, value: { request } })
    const { id } = await TodosApi.createStandalone(todo('跑步'))
    server.fail({ path: '/todos', times: 1, status: 503, delay: 20 })
    await Promise.all(['慢跑', '快跑'].map((title) => TodosApi.update(null, id, { title })))
    expect(await db.todos.toArray()).toMatchObject([{ title: '快跑' }])
    expect(await queue()).toMatchObject([{ payload: { title: '快跑' } }])
    Reflect.deleteProperty(navigator, 'locks')
  })

  test('can be sent again after a lost response without creating a second diary', async () => {
    server.fail({ path: '/diaries', times: 1, drop: true, applied: true })
    await DiariesApi.create(diary('海边'))
    const [item] = await queue()
    await DiariesApi.create(item!.payload as never, { serverOnly: true })
    expect(atServer('diaries')).toHaveLength(1)
  })

  test('is stored on this device if the app is hidden before the response, and creates only one diary', async () => {
    server.fail({ path: '/diaries', times: 1, delay: 300 })
    const written = DiariesApi.create(diary('海边'))
    await vi.waitFor(() => expect(requests).toHaveBeenCalled())
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
    document.dispatchEvent(new Event('visibilitychange'))
    await written
    const [item] = await queue()
    await vi.waitFor(() => expect(atServer('diaries')).toHaveLength(1))
    await DiariesApi.create(item!.payload as never, { serverOnly: true })
    expect(atServer('diaries')).toHaveLength(1)
  })

  test('fires the growth award once, and only if there are points', async () => {
    const rewarded = (growth: number) => async () =>
      Response.json({ ...diary('海边'), id: 'd1', growthReward: { growth } })
    requests.mockImplementation(rewarded(3))
    await DiariesApi.create(diary('海边'))
    await DiariesApi.create(diary('海边'), { serverOnly: true })
    requests.mockImplementation(rewarded(0))
    await DiariesApi.create(diary('海边'))
    expect(awards.mock.calls).toEqual([[{ growth: 3 }]])
  })
})

test('after a list was read once, todos from another device can be ticked offline and stay listed', async () => {
  const planned = ['跑步', '游泳'].map((title) => TodosApi.createStandalone(todo(title), { serverOnly: true }))
  const [{ id }] = (await Promise.all(planned)) as [Todo, Todo]
  // As if another device had created the todos: this one has no copies of them.
  await db.todos.clear()
  await TodosApi.getAllByDate('2024-05-01')
  setOnline(false)
  await TodosApi.update(null, id, { completed: true })
  expect(await TodosApi.getAllByDate('2024-05-01')).toHaveLength(2)
  expect(await queue()).toMatchObject([{ entityId: id }])
})

test('a diary and a goal from another device can be changed offline after they were opened once', async () => {
  const { id } = await DiariesApi.create(diary('海边'), { serverOnly: true })
  const goal = await GoalsApi.create({ title: '跑步' }, { serverOnly: true })
  await Promise.all([db.diaries.clear(), db.goals.clear()])
  await DiariesApi.getById(id)
  await GoalsApi.getById(goal.id)
  setOnline(false)
  await DiariesApi.update(id, { content: '海边的风' })
  await GoalsApi.update(goal.id, { title: '慢跑' })
  expect(await queue()).toMatchObject([{ entityId: id }, { entityId: goal.id }])
})

test('a diary that is read while a change of it is being sent contains the change', async () => {
  const { id } = await DiariesApi.create(diary('海边'))
  requests.mockImplementationOnce(async (...request) => {
    const response = await answer(...request)
    await DiariesApi.update(id, { content: '海边的风' })
    return response
  })
  expect(await DiariesApi.getById(id)).toMatchObject({ content: '海边的风' })
})

test('all goals stay listed offline after their key results were ticked', async () => {
  const make = (title: string) => GoalsApi.create({ title, keyResults: [{ text: '每周两次' }] })
  const goals = [await make('跑步'), await make('游泳')]
  setOnline(false)
  for (const { id, keyResults } of goals) await GoalsApi.updateKeyResult(id, keyResults[0]!.id, { completed: true })
  const ticked = { keyResults: [{ completed: true }] }
  expect(await GoalsApi.getAll()).toMatchObject([ticked, ticked])
})

test('lists from the server include this device’s unsent changes, even todos that were moved to another date', async () => {
  const { id } = await TodosApi.createStandalone(todo('跑步'))
  await TodosApi.createStandalone(todo('游泳'))
  setOnline(false)
  await TodosApi.update(null, id, { completed: true })
  const { id: newId } = await TodosApi.createStandalone(todo('买跑鞋'))
  await JottingsApi.createText({ content: '想法' })
  await DiariesApi.create(diary('海边'))
  setOnline(true)
  expect(await TodosApi.getAllByDate('2024-05-01')).toMatchObject([
    { title: '买跑鞋' },
    { title: '跑步', completed: true },
    { title: '游泳' },
  ])
  await TodosApi.update(null, id, { date: '2024-05-02' })
  await TodosApi.update(null, newId, { date: '2024-05-02' })
  expect(await TodosApi.getAllByDate('2024-05-01')).toMatchObject([{ title: '游泳' }])
  expect(await TodosApi.getAllByDate('2024-05-02')).toHaveLength(2)
  expect(await JottingsApi.getRecent()).toMatchObject({ total: 1, messages: [{ content: '想法' }] })
  expect(await DiariesApi.getPage(1, 10)).toMatchObject({ total: 1, data: [{ content: '海边' }] })
})

describe('a deleted record', () => {
  test('disappears from every list at once, offline and after the connection is back', async () => {
    const { id } = await DiariesApi.create(diary('删掉'))
    await DiariesApi.create(diary('留下'))
    setOnline(false)
    await DiariesApi.delete(id)
    expect(await DiariesApi.getAll()).toMatchObject([{ content: '留下' }])
    setOnline(true)
    expect(await DiariesApi.getAll()).toMatchObject([{ content: '留下' }])
    expect(await DiariesApi.getPage(1, 10)).toMatchObject({ total: 1 })

    await DiariesApi.delete(id, { serverOnly: true })
    expect([await db.diaries.count(), await queue()]).toEqual([1, []])
  })

  test('is removed from this device by its local id and by its server id', async () => {
    setOnline(false)
    const local = await DiariesApi.create({ ...diary('海边'), clientId: 'c1' })
    setOnline(true)
    const pushed = await DiariesApi.create({ ...diary('海边'), clientId: 'c1' }, { serverOnly: true })
    await diaryRepository.markAsSynced(local.id, pushed.id)
    expect(await DiariesApi.readDiary(local.id)).toMatchObject({ id: pushed.id })
    await DiariesApi.delete(pushed.id)
    expect([await db.diaries.count(), await queue()]).toEqual([0, []])
  })
})

describe('records that exist only on this device', () => {
  test('a goal that was created offline can get todos, be edited and be deleted without any request', async () => {
    setOnline(false)
    const goal = await GoalsApi.create({ title: '跑步', keyResults: [{ text: '五公里' }] })
    setOnline(true)
    const first = await TodosApi.create(goal.id, todo('买跑鞋'))
    await TodosApi.reorder(goal.id, [{ id: first.id, order: 7 }])
    await GoalsApi.updateKeyResult(goal.id, goal.keyResults[0]!.id, { completed: true })
    expect(await GoalsApi.getById(goal.id)).toMatchObject({ keyResults: [{ text: '五公里', completed: true }] })
    expect(await TodosApi.getAllByGoal(goal.id)).toMatchObject([{ title: '买跑鞋', order: 7, type: 'task' }])
    await TodosApi.deleteMany([first.id])
    await GoalsApi.delete(goal.id)
    expect([requests.mock.calls, await queue(), await db.keyResults.count()]).toEqual([[], [], 0])
  })

  test('a diary with a new photo is not sent before the photo is uploaded', async () => {
    const entry = await DiariesApi.create({ ...diary('海边'), imageIds: ['local_1_photo'] })
    expect(entry.images).toEqual([{ id: 'local_1_photo', url: '' }])
    expect(await DiariesApi.getPendingByDate('2024-05-01')).toMatchObject({ id: entry.id })
    expect(await DiariesApi.getPendingByDate('2024-05-02')).toBeNull()
    expect(requests).not.toHaveBeenCalled()
  })
})

describe('jottings', () => {
  test('a link that was created offline still finds the jotting after its push', async () => {
    setOnline(false)
    const { id } = await JottingsApi.createText({ content: '想法' })
    setOnline(true)
    await JottingsApi.updateContent(id, '好想法')
    expect(await queue()).toMatchObject([{ action: 'create', payload: { content: '好想法' } }])

    const pushed = await JottingsApi.createText({ content: '好想法' }, { queueOffline: false })
    const { noteMessageRepository } = await import('@/localdata/repositories/noteMessageRepository')
    await noteMessageRepository.remapLocalId(id, pushed.id)
    expect(await JottingsApi.getNotesLinkTarget(id)).toMatchObject({ id: pushed.id, content: '好想法' })
    await JottingsApi.delete(id)
    expect([atServer('messages'), await db.noteMessages.count()]).toEqual([[], 0])
  })

  test('a jotting that is written while the list is being read is not removed', async () => {
    await JottingsApi.createText({ content: '旧' })
    let written = Promise.resolve({ id: '' })
    requests.mockImplementationOnce(async (...request) => {
      const response = await answer(...request)
      written = JottingsApi.createText({ content: '新' })
      await written
      return response
    })
    expect(await JottingsApi.getRecent()).toMatchObject({ removedIds: [] })
    expect(await db.noteMessages.get((await written).id)).toMatchObject({ content: '新' })
  })

  test('a jotting that was deleted on another device is removed with the next answer, which names its id', async () => {
    const gone = await JottingsApi.createText({ content: '旧' })
    const kept = await JottingsApi.createText({ content: '新' })
    await server.fetch(`/api/messages/${gone.id}`, {
      method: 'DELETE',
      headers: { Authorization: `Bearer ${apiClient.getToken()}` },
    })
    expect(await JottingsApi.getRecent(50, 50)).toMatchObject({ removedIds: [] })
    expect(await JottingsApi.getRecent(50, 0)).toMatchObject({ removedIds: [gone.id], messages: [{ id: kept.id }] })
    setOnline(false)
    expect(await JottingsApi.getRecent()).toMatchObject({ total: 1, messages: [{ id: kept.id }] })
  })

  test('the newest jotting is also removed if the answer contains only some of the others', async () => {
    for (const content of ['旧', '新']) await JottingsApi.createText({ content })
    const { id } = await JottingsApi.createText({ content: '最新' })
    await server.fetch(`/api/messages/${id}`, {
      method: 'DELETE',
      headers: { Authorization: `Bearer ${apiClient.getToken()}` },
    })
    // `getRecent` only removes jottings that were stored before its request. Without this pause, both could happen in
    // the same millisecond.
    await new Promise((done) => setTimeout(done, 2))
    expect(await JottingsApi.getRecent(1, 0)).toMatchObject({ total: 2, removedIds: [id] })
  })
})

test.each(['', '.', '..', 'trash/empty'])('the id "%s" doesn’t lead to another path', async (id) => {
  const calls = [
    // The first two calls treat a 404 as success, because a missing record needs no deletion.
    () => DiariesApi.permanentDelete(id),
    () => JottingsApi.delete(id),
    () => DiariesApi.delete(id),
    () => DiariesApi.readDiary(id),
    () => GoalsApi.update(id, { title: '' }),
    () => GoalsApi.removeResident('g', id),
    () => TodosApi.delete(null, id),
    () => MessageApi.updateVoiceText(id, ''),
  ]
  const answers = await Promise.allSettled(calls.map((call) => call()))
  const refusals = answers.flatMap((answer) => (answer.status === 'rejected' ? answer.reason.status : []))
  expect(refusals).toEqual(id.length > 2 ? calls.slice(2).map(() => 404) : calls.map(() => 400))
  const paths = requests.mock.calls.map(([url]) => new URL(url as string, 'http://host').pathname)
  expect(paths).toHaveLength(id.length > 2 ? calls.length : 0)
  expect(paths.filter((path) => !path.includes(encodeURIComponent(id)))).toEqual([])
})

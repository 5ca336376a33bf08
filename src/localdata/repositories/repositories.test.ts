import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { clearAllData, db, SyncStatus } from '../db'
import { diaryRepository, toLocalDiary, type ServerDiary } from './diaryRepository'
import { goalRepository, toLocalGoal, type ServerGoal } from './goalRepository'
import { noteMessageRepository, toLocalNoteMessage } from './noteMessageRepository'
import { TagRepository, toLocalTag } from './TagRepository'
import { todoRepository } from './todoRepository'

let userId: string | null

beforeEach(async () => {
  userId = 'me'
  vi.stubGlobal('localStorage', { getItem: (key: string) => (key === 'userId' ? userId : null) })
  await clearAllData()
})

const queue = () => db.syncQueue.toArray()
const day = (date: string) => new Date(`${date}T12:00:00`)
const diary = (content: string, date = '2024-05-01') => ({ content, date: day(date) })
const serverDiary = (id: string, fields: Partial<ServerDiary> = {}): ServerDiary => ({
  id,
  content: id,
  date: '2024-05-01T04:00:00Z',
  createdAt: '2024-05-01T04:00:00Z',
  updatedAt: '2024-05-01T04:00:00Z',
  ...fields,
})
const importDiary = (...diaries: ServerDiary[]) =>
  diaryRepository.importFromServer(diaries.map((each) => toLocalDiary(each, 'me')))
const serverGoal: ServerGoal = {
  id: 'g1',
  title: '跑步',
  isActive: true,
  keyResults: [
    { id: 'k2', text: '十公里', completed: false },
    { id: 'k1', text: '五公里', completed: false },
  ],
  createdAt: '2024-05-01T04:00:00Z',
  updatedAt: '2024-05-01T04:00:00Z',
}
const todo = { userId: 'me', title: '买跑鞋', date: '2024-05-01', time: null, completed: false, order: 0 }

describe('a change and its queue item', () => {
  test('the same client id sent twice at once makes one diary and one queued create', async () => {
    const [first, second] = await Promise.all(
      ['海边', '海边（重发）'].map((content) => diaryRepository.create({ ...diary(content), clientId: 'c1' })),
    )
    expect(second).toEqual(first)
    expect(first!.id).toBe('local_me_c1')
    expect(await queue()).toMatchObject([{ action: 'create', entityId: first!.id, priority: 5, payload: first }])
    await vi.waitFor(() => expect(useSyncStatusStore.getState().pendingCount).toBe(1))
  })

  test('a change is not stored if its queue item can not be stored', async () => {
    const fail = () => {
      throw new Error('disk full')
    }
    db.syncQueue.hook('creating', fail)
    await expect(diaryRepository.create(diary('海边'))).rejects.toThrow()
    await expect(goalRepository.create({ title: '跑步', keyResults: [{ text: '五公里' }] })).rejects.toThrow()
    db.syncQueue.hook('creating').unsubscribe(fail)
    expect([await db.diaries.count(), await db.goals.count(), await db.keyResults.count()]).toEqual([0, 0, 0])
  })

  test('edits are merged into the waiting item, or get a new one if that is being sent', async () => {
    const { id } = await diaryRepository.create(diary('一'))
    await diaryRepository.update(id, { content: '二' })
    expect(await queue()).toMatchObject([{ action: 'create', payload: { content: '二', version: 2 } }])

    await db.syncQueue.toCollection().modify({ sendingAt: 1 })
    await diaryRepository.update(id, { content: '三' })
    await diaryRepository.update(id, { content: '四' })
    expect(await queue()).toMatchObject([
      { action: 'create', payload: { content: '二' } },
      { action: 'update', payload: { content: '四' } },
    ])
  })

  test('nothing is created without a user, and no record of another user is changed', async () => {
    const { id } = await diaryRepository.create(diary('我的'))
    userId = 'you'
    expect(await diaryRepository.update(id, { content: '你的' })).toBeUndefined()
    await diaryRepository.delete(id)
    userId = null
    await expect(diaryRepository.create(diary('谁的'))).rejects.toThrow('User not authenticated')
    await expect(new TagRepository(db.tags, 'tag', 'tags').create({ name: '谁的' })).rejects.toThrow(
      'User not authenticated',
    )
    expect(await db.diaries.toArray()).toMatchObject([{ content: '我的' }])
    expect(await queue()).toHaveLength(1)
  })
})

describe('a deleted record', () => {
  test('that was never sent leaves neither a row nor a queue item', async () => {
    const { id } = await diaryRepository.create(diary('海边'))
    await diaryRepository.update(id, { content: '山上' })
    await diaryRepository.delete(id)
    expect([await db.diaries.count(), await queue()]).toEqual([0, []])
  })

  test('that has kept its local id after the push is deleted on the server too', async () => {
    const { id } = await diaryRepository.create(diary('海边'))
    await db.syncQueue.clear()
    await diaryRepository.markAsSynced(id, 'd1')
    await diaryRepository.update(id, { content: '山上' })
    await diaryRepository.delete('d1')
    await diaryRepository.delete(id)

    expect(await queue()).toMatchObject([
      { action: 'update' },
      { action: 'delete', entityId: id, priority: 10, payload: { id } },
    ])
    expect(await db.diaries.get(id)).toMatchObject({ syncStatus: SyncStatus.PENDING, serverId: 'd1' })
    expect(await diaryRepository.getByUserId('me')).toEqual([])
    expect(await diaryRepository.search('me', '山')).toEqual([])
    expect(await diaryRepository.update(id, { content: '又写' })).toBeUndefined()
  })

  test('whose creation is being sent is deleted on the server afterwards', async () => {
    const row = await todoRepository.createLocalTodo(todo)
    await db.syncQueue.toCollection().modify({ sendingAt: 1 })
    await todoRepository.delete(row.id)
    await todoRepository.remapLocalId(row.id, 't1')
    expect(await todoRepository.getUntimed('me')).toEqual([])
    expect(await queue()).toMatchObject([{ action: 'delete', entityId: 't1' }])
  })

  test('is left out of lists from the server, whenever it was deleted', async () => {
    await importDiary(serverDiary('before'), serverDiary('during'), serverDiary('stays'))
    await diaryRepository.delete('before')
    await diaryRepository.delete('never copied here')
    const answer = await diaryRepository.readServer(async () => {
      await diaryRepository.forget('during')
      return ['before', 'during', 'never copied here', 'stays'].map((id) => ({ id }))
    })
    expect(answer).toEqual([{ id: 'stays' }])
    expect(await queue()).toMatchObject([{ entityId: 'before' }, { entityId: 'never copied here', action: 'delete' }])
  })
})

describe('records from the server', () => {
  test('replace the local version only if they are newer, and keep the id of the row', async () => {
    const { id } = await diaryRepository.create({ ...diary('旧'), clientId: 'c1' })
    await diaryRepository.markAsSynced(id, 'd1')
    const say = (content: string, updatedAt: string) => importDiary(serverDiary('d1', { content, updatedAt }))
    const read = async () => (await db.diaries.get(id))!.content
    await say('旧', '2024-05-02')
    await say('同时', '2024-05-02')
    expect(await read()).toBe('旧')
    // The row was stored today, long after this date. It must still be replaced, because only the server's
    // `updatedAt` of the two versions is compared.
    await say('新', '2024-05-03')
    expect(await db.diaries.toArray()).toMatchObject([{ id, clientId: 'c1', content: '新', syncStatus: 'synced' }])
  })

  test('get only one row if a pull brings them before their push has ended', async () => {
    const { id } = await diaryRepository.create(diary('海边'))
    await importDiary(serverDiary('d1'))
    await diaryRepository.markAsSynced(id, 'd1')
    expect(await db.diaries.toArray()).toMatchObject([{ id, serverId: 'd1' }])
  })

  test('include the tag of a name that was also created on this device', async () => {
    const tags = new TagRepository(db.tags, 'tag', 'tags')
    const { id } = await tags.create({ name: 'Run' })
    const times = { createdAt: '2099-01-01', updatedAt: '2099-01-01' }
    await tags.importFromServer([toLocalTag({ id: 's1', name: 'run', ...times }, 'me')])
    expect(await db.tags.toArray()).toMatchObject([{ id, name: 'run', serverId: 's1', syncStatus: 'synced' }])
    expect(await queue()).toEqual([])
  })

  test('do not overwrite an edit that was made during the push', async () => {
    const row = await todoRepository.createLocalTodo(todo)
    await db.syncQueue.toCollection().modify({ sendingAt: 1 })
    await todoRepository.updateLocalTodo(row.id, { title: '买两双跑鞋' })
    await db.todos.add({ ...row, id: 't1', serverId: 't1', syncStatus: SyncStatus.SYNCED })
    await todoRepository.remapLocalId(row.id, 't1')
    expect(await db.todos.toArray()).toMatchObject([{ id: 't1', title: '买两双跑鞋', syncStatus: 'pending' }])
    expect(await todoRepository.find(row.id)).toMatchObject({ id: 't1' })
  })
})

describe('a page of a long list', () => {
  const at = (hour: number) => new Date(2024, 4, 1, hour)

  test('of diaries leaves out deleted ones, those with a tag and those of other users, and reads no unnecessary rows', async () => {
    for (let hour = 1; hour <= 9; hour += 1)
      await diaryRepository.create({ content: String(hour), date: at(hour), tags: hour === 8 ? ['星图'] : [] })
    await db.syncQueue.clear()
    const rows = await db.diaries.toArray()
    await db.diaries.bulkPut(rows.map((row) => ({ ...row, serverId: row.id })))
    await db.diaries.add({ ...rows[0]!, id: 'theirs', userId: 'you' })
    await diaryRepository.delete(rows.find((row) => row.content === '9')!.id)
    const read = vi.fn((row: unknown) => row)
    db.diaries.hook('reading', read as never)
    const page = await diaryRepository.getPage('me', { offset: 1, limit: 2, without: '星图' })
    db.diaries.hook('reading').unsubscribe(read as never)
    expect([page.rows.map(({ content }) => content), page.total]).toEqual([['6', '5'], 7])
    expect(read.mock.calls.length).toBeLessThan(9)
    expect(await diaryRepository.count('me')).toBe(8)
    expect((await diaryRepository.getRecent('me', 1))[0]).toMatchObject({ content: '8' })
  })

  test('of jottings counts only those of the given goal', async () => {
    const jotting = { userId: 'me', role: 'user', type: 'text', source: 'daily_note' }
    for (let hour = 1; hour <= 5; hour += 1)
      await noteMessageRepository.createLocalMessage({
        ...jotting,
        timestamp: at(hour),
        ...(hour % 2 && { goalId: 'g1' }),
      })
    const page = await noteMessageRepository.getRecentMessages('me', { goalId: 'g1', limit: 2, offset: 1 })
    expect(page).toMatchObject({ total: 3, messages: [{ timestamp: at(3) }, { timestamp: at(1) }] })
    const readLatest = () => noteMessageRepository.getRecentMessages('me', { limit: 1, offset: 0 })
    expect(await readLatest()).toMatchObject({ total: 5 })
    await noteMessageRepository.createLocalMessage({ ...jotting, timestamp: at(6) })
    expect(await readLatest()).toMatchObject({ total: 6 })
    await db.noteMessages.where('goalId').equals('g1').delete()
    expect(await readLatest()).toMatchObject({ total: 3 })
  })

  test('of todos sorts those of equal order by age', async () => {
    const titles = ['一', '二', '三', '四', '五']
    for (const [at, title] of titles.entries()) {
      vi.setSystemTime(day(`2024-05-0${at + 1}`))
      await todoRepository.createLocalTodo({ ...todo, title })
    }
    vi.useRealTimers()
    expect((await todoRepository.getByDate('me', todo.date)).map(({ title }) => title)).toEqual(titles)
  })

  test('of todos without a time is sorted by the order that the user has set', async () => {
    await todoRepository.createLocalTodo({ ...todo, title: '二', order: 2 })
    await todoRepository.createLocalTodo({ ...todo, title: '定时', time: '08:00' })
    await todoRepository.createLocalTodo({ ...todo, title: '一', order: 1 })
    expect((await todoRepository.getUntimed('me')).map(({ title }) => title)).toEqual(['一', '二'])
  })
})

describe('goals', () => {
  test('changing a key result keeps the order of all key results', async () => {
    await goalRepository.importFromServer([toLocalGoal(serverGoal, 'me')])
    await goalRepository.updateKeyResult('g1', 'k1', { completed: true })
    const expected = [
      { id: 'k2', completed: false },
      { id: 'k1', completed: true },
    ]
    expect((await queue())[0]!.payload).toMatchObject({ keyResults: expected })
    expect(await goalRepository.getKeyResults('g1')).toMatchObject(expected)
    expect(await db.keyResults.get('k1')).toMatchObject({ completed: true, syncStatus: 'pending' })
  })

  test('a new list of key results keeps the ids of existing ones', async () => {
    await goalRepository.importFromServer([toLocalGoal(serverGoal, 'me')])
    await goalRepository.update('g1', { keyResults: [{ id: 'k1', text: '改过', completed: true }, { text: '新的' }] })
    expect(await goalRepository.getKeyResults('g1')).toMatchObject([
      { id: 'k1', serverId: 'k1', text: '改过', completed: true },
      { id: expect.stringMatching(/^kr_/), text: '新的' },
    ])
  })

  test('when a goal gets its server id, todos and diaries refer to that, and the old id still finds the goal', async () => {
    const goal = await goalRepository.create({ title: '跑步', keyResults: [{ text: '五公里' }, { text: '十公里' }] })
    expect((await queue())[0]!.payload).toMatchObject({ keyResults: [{ text: '五公里' }, { text: '十公里' }] })
    await todoRepository.createLocalTodo({ ...todo, goalId: goal.id })
    await diaryRepository.create({ ...diary('开始跑步'), relatedGoalIds: ['other', goal.id] })
    await goalRepository.remapLocalId(goal.id, 'g1')

    expect(await todoRepository.getByGoal('g1')).toHaveLength(1)
    expect(await diaryRepository.getByRelatedGoal('me', 'g1')).toHaveLength(1)
    expect(await db.keyResults.toArray()).toMatchObject([{ goalId: 'g1' }, { goalId: 'g1' }])
    expect(await goalRepository.getServerId(goal.id)).toBe('g1')
  })
})

describe('jottings', () => {
  const message = (id: string, hour: number) => ({ id, type: 'text', timestamp: `2024-05-01T0${hour}:00:00Z` })
  const load = () =>
    noteMessageRepository.importFromServer(
      [1, 2, 3, 4].map((hour) => toLocalNoteMessage(message(`m${hour}`, hour), 'me')),
    )

  test.each([
    ['a page removes what it lacks within its time span', [message('m2', 2), message('new', 4)], false, ['m3', 'm4']],
    ['a complete list removes everything that it lacks', [message('m2', 2)], true, ['m1', 'm3', 'm4']],
    ['an empty page removes nothing', [], false, []],
    ['an empty complete list removes everything from the server', [], true, ['m1', 'm2', 'm3', 'm4']],
  ])('%s', async (_, serverMessages, coversAll, removed) => {
    await load()
    await noteMessageRepository.createLocalMessage({
      userId: 'me',
      role: 'user',
      type: 'text',
      source: 'daily_note',
      timestamp: new Date('2024-05-01T03:30:00Z'),
    })
    const ids = await noteMessageRepository.reconcileDeletedInServerPage({ userId: 'me', serverMessages, coversAll })
    expect(ids).toEqual(removed)
    expect(await db.noteMessages.count()).toBe(5 - removed.length)
  })
})

import { afterEach, expect, test, vi } from 'vitest'
import { createTestServer } from '../testServer.ts'
import { growthOf } from './growthOf.ts'

afterEach(() => vi.useRealTimers())

async function createUser(server = createTestServer(), phone?: string) {
  const { token, user } = await server.signIn(phone)
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`http://x/api${path}`, { method, headers, body: JSON.stringify(body) })
    return (await answer.json()) as any
  }
  return {
    server,
    user,
    get: (path: string) => ask('GET', path),
    post: (path: string, body = {}) => ask('POST', path, body),
    put: (path: string, body: object) => ask('PUT', path, body),
    remove: (path: string) => ask('DELETE', path),
  }
}

test('check-ins pay what the page promises, a streak pays more, and the ledger agrees', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T04:00:00Z') })
  const { get, post } = await createUser()
  for (let day = 2; day <= 8; day++) {
    vi.setSystemTime(new Date(`2026-03-0${day}T04:00:00Z`))
    const { rewards, isStreak7 } = await post('/checkin')
    expect([rewards.credits, rewards.storage / 1024 ** 2, isStreak7]).toEqual([100, 50, day === 8])
  }
  expect((await post('/checkin')).error.code).toBe('CHECKIN_ALREADY_DONE')
  const { credits, storage } = await get('/subscriptions/usage')
  expect([credits.remaining, storage.bonus / 1024 ** 2]).toEqual([500 + 700 + 1000, 7 * 50 + 500])
  const { items } = await get('/subscriptions/credits/batches')
  expect(items.map((batch: any) => [batch.label, batch.remaining, batch.note])).toEqual([
    ['新人赠送', 500, undefined],
    ['每日签到', 700, '7 天'],
    ['连续签到 7 天', 1000, undefined],
  ])
})

test("a new day begins at midnight in the user's time zone", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T15:30:00Z') })
  const { server, get, post } = await createUser()
  const { token } = await server.signIn()
  await server.fetch('/api/users/me/assistant-settings/timezone', {
    method: 'PATCH',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify({ timeZone: 'Asia/Shanghai' }),
  })
  await post('/checkin')
  vi.setSystemTime(new Date('2026-03-02T16:30:00Z'))
  expect(await get('/checkin/status')).toMatchObject({ todayCheckedIn: false, currentStreak: 1 })
  await post('/checkin')
  expect(await get('/checkin/status')).toMatchObject({ todayCheckedIn: true, currentStreak: 2 })
})

test('an invitation rewards both users once, and an invalid, own or second code is refused with the reason', async () => {
  const inviter = await createUser()
  const friend = await createUser(inviter.server, '13800000001')
  const { inviteCode } = await inviter.get('/share/invite-code')
  const { inviteCode: own } = await friend.get('/share/invite-code')
  const use = async (code: string) => (await friend.post('/share/use-invite-code', { code })).message
  expect([await use('NOBODY'), await use(own), await use(inviteCode), await use(inviteCode)]).toEqual([
    '邀请码不存在',
    '不能使用自己的邀请码',
    undefined,
    '已被邀请过',
  ])
  for (const { get } of [inviter, friend]) expect((await get('/subscriptions/usage')).credits.remaining).toBe(1500)
})

test('a new level brings its gift once, and unlocks a skill', async () => {
  const { server, user, get, post, put } = await createUser()
  const growth = growthOf(server.world, user.id)
  growth.lock('训练')
  const award = growth.grow(110, '写日记')
  expect(award).toMatchObject({ leveledUp: true, newLevelTitle: '拾星者', unlockedSkills: [{ name: '训练' }] })
  await put('/system/template', { templateId: 'cultivation' })
  expect((await get('/system/profile')).pendingLevelUpGift).toMatchObject({ levelTitle: '练气', coins: 100 })
  expect([
    (await post('/system/levelup-gift/claim')).claimed,
    (await post('/system/levelup-gift/claim')).claimed,
  ]).toEqual([true, false])
  expect((await get('/system/profile')).starCoins).toBe(100)
})

test('an accepted task becomes a todo, is completed by a focus session, and pays once', async () => {
  const { get, post, put } = await createUser()
  const { tasks } = await post('/system/tasks/recommend')
  const [focus] = tasks
  await post(`/system/tasks/${focus.id}/accept`)
  for (const { id } of tasks) await post(`/system/tasks/${id}/reject`)
  const read = async () => (await get('/system/tasks')).find(({ id }: any) => id === focus.id)
  const { status, criterion } = await read()
  expect([status, (await get('/todos')).map(({ id }: any) => id)]).toEqual(['accepted', [criterion.todoId]])
  expect((await post('/system/tasks/recommend')).tasks).toEqual([])

  const claim = (optionId: string) => post(`/system/tasks/${focus.id}/claim`, { optionId })
  expect((await claim('coins')).error.message).toBe('任务还没有完成')
  await post(`/todos/${criterion.todoId}/sessions`, { actualSeconds: 1500 })
  expect((await read()).status).toBe('completed')
  expect([(await claim('coins')).reward.coins, (await claim('coins')).reward.coins]).toEqual([40, 40])
  expect(await get('/todos')).toMatchObject([{ completed: true }])
  expect(await get('/system/profile')).toMatchObject({ starCoins: 40, tasksCompleted: 1 })

  const reward = await post('/system/rewards', { title: '喝一杯奶茶', cost: 30 })
  await post(`/system/rewards/${reward.id}/redeem`)
  expect((await post(`/system/rewards/${reward.id}/redeem`)).error.message).toBe('这个奖励已经兑换过了')
  expect((await get('/system/profile')).starCoins).toBe(10)
  await put(`/system/rewards/${reward.id}`, { title: '喝一杯奶茶', cost: 10, repeatable: true })
  expect((await post(`/system/rewards/${reward.id}/redeem`)).redeemedCount).toBe(2)
})

test('a reward can still be changed after its picture was deleted', async () => {
  const { server, user, post, put } = await createUser()
  const pictures = server.world.records.table('media')
  const picture = pictures.insert(user.id, { type: 'image' })
  const wish = { title: '去海边', cost: 30, imageFileId: picture.id }
  const { id } = await post('/system/rewards', wish)
  pictures.remove(picture)
  expect(await put(`/system/rewards/${id}`, { ...wish, cost: 40 })).toMatchObject({ cost: 40 })
})

test("text that is added to the day's diary completes a task, but tags and a deletion do not", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T04:00:00Z') })
  const { get, post, put, remove } = await createUser()
  const diary = await post('/diaries', { content: '早上好冷。', date: '2026-03-02' })
  vi.setSystemTime(new Date('2026-03-02T05:00:00Z'))
  const { tasks } = await post('/system/tasks/recommend')
  const { id } = tasks.find(({ title }: any) => title === '写下今天的一个瞬间')
  await post(`/system/tasks/${id}/accept`)
  const status = async () => (await get('/system/tasks')).find((task: any) => task.id === id).status
  vi.setSystemTime(new Date('2026-03-02T06:00:00Z'))
  // Tags don't count as writing, because the app adds them as soon as a diary is opened.
  await put(`/diaries/${diary.id}`, { tags: ['日常'] })
  expect(await status()).toBe('accepted')
  await put(`/diaries/${diary.id}`, { content: '早上好冷。中午看见一只猫。' })
  expect(await status()).toBe('completed')
  await remove(`/diaries/${diary.id}`)
  expect(await status()).toBe('accepted')
})

test('a task is offered again when its todo was deleted, and is renamed and disappears with its goal', async () => {
  const { get, post, put, remove } = await createUser()
  const goal = await post('/goals', { title: '学会游泳' })
  const [{ id }] = await get('/system/tasks')
  await put(`/goals/${goal.id}`, { title: '学会潜水' })
  expect(await get('/system/tasks')).toMatchObject([{ id, title: '为「学会潜水」专注一会儿' }])
  await post(`/system/tasks/${id}/accept`)
  const [todo] = await get('/todos')
  await remove(`/todos/${todo.id}`)
  const [offered] = await get('/system/tasks')
  expect([offered.id, offered.status, offered.criterion.todoId]).toEqual([id, 'published', undefined])
  await remove(`/goals/${goal.id}`)
  expect(await get('/system/tasks')).toEqual([])
})

test('an expired task leaves the list after a day and is not recommended again, and open tasks stay', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T04:00:00Z') })
  const { get, post } = await createUser()
  await post('/goals', { title: '学会游泳' })
  const [{ id }] = (await post('/system/tasks/recommend')).tasks
  await post(`/system/tasks/${id}/accept`)
  const statusesOn = async (day: string) => {
    vi.setSystemTime(new Date(`${day}T04:00:00Z`))
    return (await get('/system/tasks?category=main')).map(({ status }: any) => status).sort()
  }
  expect([await statusesOn('2026-03-03'), await statusesOn('2026-03-04')]).toEqual([
    ['expired', 'published'],
    ['published'],
  ])
  expect(await post('/ai/breakthrough/recommend')).toEqual({ status: 'none' })
})

test('the task for a day with many jottings disappears after that day, unless it was completed', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { get, post } = await createUser()
  const tasksOn = async (day: string) => {
    vi.setSystemTime(new Date(`${day}T04:00:00Z`))
    for (const content of ['云', '面', '猫']) await post('/notes', { content })
    return get('/system/tasks')
  }
  const [{ id }] = await tasksOn('2026-03-02')
  await post(`/system/tasks/${id}/accept`)
  await post('/diaries', { content: '看了云，吃了面，遇见一只猫。', date: '2026-03-02' })
  await tasksOn('2026-03-03')
  expect((await tasksOn('2026-03-04')).map(({ status }: any) => status)).toEqual(['published', 'completed'])
})

test('a payment that the browser repeats because the response was lost is made once', async () => {
  const { server, user, get, post } = await createUser()
  growthOf(server.world, user.id).earnCoins(100)
  const { id } = await post('/system/rewards', { title: '喝一杯奶茶', cost: 30, repeatable: true })
  const { token } = await server.signIn()
  const pay = (trace: string) =>
    server.fetch(`http://x/api/system/rewards/${id}/redeem`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'X-Trace-Id': trace },
    })
  server.fail({ path: '/system/rewards', drop: true, applied: true, times: 1 })
  await expect(pay('one')).rejects.toThrow(TypeError)
  expect(await (await pay('one')).json()).toMatchObject({ redeemedCount: 1 })
  await Promise.all([pay('two'), pay('two')])
  expect((await get('/system/profile')).starCoins).toBe(40)
})

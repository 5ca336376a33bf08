import { oneRecordPerUser } from '../../storage/oneRecordPerUser.ts'
import { createTestServer } from '../../testServer.ts'
import { userClock } from '../../userClock.ts'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

async function open(timeZone = 'Asia/Shanghai') {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const ask = async (method: string, path: string, body?: object) =>
    server.fetch(`/api${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: body && JSON.stringify(body),
    })
  const call = async <T>(method: string, path: string, body?: object) =>
    (await (await ask(method, path, body)).json()) as T
  // Switches the quiet hours off. Events start no task during them, so the test would fail at some times of day.
  const settings = { timeZone, quietHoursStart: '00:00', quietHoursEnd: '00:00' }
  oneRecordPerUser(server.world, 'assistantSettings', {}).change(user.id, settings)
  const create = (fields: object) =>
    call<Task>('POST', '/schedule-tasks', {
      title: '睡觉提醒',
      requirement: '提醒我早点睡觉，不要熬夜',
      time: '23:00',
      ...fields,
    })
  const notices = () => server.records('messages', user.id).filter(({ noticeType }) => noticeType === 'schedule_task')
  return { server, user, ask, call, create, notices }
}
interface Task {
  id: string
  nextRunAt: string | null
  scheduleText: string
  enabled: boolean
  runCount: number
}

const clockIn = (timeZone: string, at: string | null) =>
  at && new Date(at).toLocaleString('sv', { timeZone }).slice(11, 16)

test('a daily task sends one message at its time, one for all missed days together, and is next due on the following day', async () => {
  const { server, call, create, notices } = await open()
  const { id, nextRunAt } = await create({})
  expect(clockIn('Asia/Shanghai', nextRunAt)).toBe('23:00')
  const due = Date.parse(nextRunAt!)
  server.tick(due - 1)
  expect(notices()).toHaveLength(0)
  server.tick(due + 3 * DAY)
  server.tick(due + 3 * DAY + 1000)
  expect(notices()).toMatchObject([{ content: '到时间了：早点睡觉，不要熬夜', noticeTask: { id, title: '睡觉提醒' } }])
  expect(await call('GET', `/schedule-tasks/${id}`)).toMatchObject({
    runCount: 1,
    lastRunStatus: 'success',
    nextRunAt: new Date(due + 4 * DAY).toISOString(),
  })
  expect(await call('GET', `/schedule-tasks/${id}/runs`)).toMatchObject([{ status: 'success', error: null }])
  // A user who was away gets one notification, not one for each run.
  server.tick(due + 4 * DAY)
  const { items } = await call<{ items: { noticeType: string }[] }>('GET', '/tracking/notifications')
  expect(items.filter(({ noticeType }) => noticeType === 'schedule_task')).toHaveLength(1)
})

test.each([
  ['提醒我吃药并记录血压', '到时间了：吃药并记录血压'],
  ['提醒我回顾今天', '到时间了：回顾今天'],
  ['提醒我还信用卡账单', '到时间了：还信用卡账单'],
  ['提醒我英语打卡', '到时间了：英语打卡'],
  ['提醒我打卡', '还没有建立习惯，想养成哪一个，告诉我就好。'],
  ['回顾今天', '这段时间还没有相关的记录。'],
])('%s says %s', async (requirement, content) => {
  const { server, create, notices } = await open()
  server.tick(Date.parse((await create({ requirement })).nextRunAt!))
  expect(notices()).toMatchObject([{ content }])
})

test.each([
  [9, '到时间了：吃降压药'],
  [13 * 60, '07:30 的提醒，现在才送到：吃降压药'],
  [20 * 60, /^\d+月\d+日 07:30 的提醒/],
])('a reminder sent %i minutes late reads %s', async (minutes, content) => {
  const { server, create, notices } = await open()
  const { nextRunAt } = await create({ requirement: '提醒我吃降压药', time: '07:30' })
  server.tick(Date.parse(nextRunAt!) + minutes * MINUTE)
  expect(notices()).toMatchObject([{ content: content instanceof RegExp ? expect.stringMatching(content) : content }])
})

test('a diary is quoted in one line, without its markdown', async () => {
  const { server, user, call, create, notices } = await open()
  const { nextRunAt } = await create({ requirement: '回顾今天的日记' })
  // `tick` doesn't change the system time. So the message quotes today's diary, even if the run is due tomorrow.
  const date = userClock(server.world, user.id).day()
  await call('POST', '/diaries', { date, content: '## 海边\n\n**风**很大\n\n- [x] 回家' })
  server.tick(Date.parse(nextRunAt!))
  expect(notices()).toMatchObject([{ content: expect.stringMatching(/日 海边 风很大 回家$/) }])
})

test('a server killed between the message and the record of a run does not send the message twice', async () => {
  const { server, create, user, notices } = await open()
  const { id, nextRunAt } = await create({})
  const tasks = server.world.records.table('scheduleTasks')
  server.tick(Date.parse(nextRunAt!))
  tasks.update(tasks.find(user.id, id)!, { nextRunAt, runCount: 0 })
  server.tick(Date.parse(nextRunAt!) + 1000)
  expect(notices()).toHaveLength(1)
  expect(server.records('scheduleRuns', user.id)).toHaveLength(1)
})

test('three todos completed within the cooldown start one run; one completed before the task existed starts none', async () => {
  const { server, call, create, notices } = await open()
  const tick = async (title: string) => {
    const { id } = await call<Task>('POST', '/todos', { title, date: '2026-01-01' })
    await call('PUT', `/todos/${id}`, { completed: true })
  }
  await tick('早就做完的')
  await new Promise((done) => setTimeout(done, 5))
  const triggerConfig = { eventType: 'todo.completed', cooldownMinutes: 60 }
  const { scheduleText, nextRunAt } = await create({ triggerType: 'event', triggerConfig })
  expect([scheduleText, nextRunAt]).toEqual(['完成待办时', null])
  server.tick()
  expect(notices()).toHaveLength(0)
  await new Promise((done) => setTimeout(done, 5))
  for (const title of ['一', '二', '三']) {
    await tick(title)
    server.tick(Date.now() + 1000)
  }
  server.tick(Date.now() + 2 * 60 * MINUTE)
  expect(notices()).toHaveLength(1)
})

test('synced health data starts a task', async () => {
  const { server, user, create, notices } = await open()
  await create({ triggerType: 'event', triggerConfig: { eventType: 'health.synced', cooldownMinutes: 60 } })
  const lastSyncAt = new Date(Date.now() + 1000).toISOString()
  server.world.records.table('healthBindings').insert(user.id, { provider: 'band', days: 30, lastSyncAt })
  server.tick()
  expect(notices()).toHaveLength(0)
  server.tick(Date.now() + 2000)
  expect(notices()).toHaveLength(1)
})

test.each([
  [{ frequency: 'weekly', daysOfWeek: [5, 1], time: '18:30' }, '每周一、五 18:30'],
  [{ frequency: 'monthly', dayOfMonth: 31, months: [2], time: '10:00' }, '每年2月31日 10:00'],
  [{ frequency: 'monthly', dayOfMonth: 1, months: [10, 1, 7, 4], time: '20:00' }, '每季度1日 20:00'],
  [{ frequency: 'daily', time: '07:30' }, '每天 07:30'],
])('%o reads %s and has a next run', async (fields, text) => {
  const { scheduleText, nextRunAt } = await (await open()).create(fields)
  expect([scheduleText, Date.parse(nextRunAt!) > Date.now()]).toEqual([text, true])
})

test('a user can have ten tasks; a disabled task does not run, and a repeated request creates no second task', async () => {
  const { ask, call, create, server, notices } = await open()
  const first = await create({ clientId: 'a' })
  expect((await create({ clientId: 'a' })).id).toBe(first.id)
  for (let at = 1; at < 10; at++) await create({ title: `第 ${at} 个` })
  const refused = await ask('POST', '/schedule-tasks', { title: '多的', requirement: '多的', time: '09:00' })
  expect([refused.status, await refused.text()]).toEqual([
    409,
    expect.stringContaining('定时任务已达上限，先删掉一个再试'),
  ])
  expect(await call('GET', '/schedule-tasks')).toMatchObject({ remainingSlots: 0 })
  const { tasks } = await call<{ tasks: Task[] }>('GET', '/schedule-tasks')
  for (const { id } of tasks) await call('PATCH', `/schedule-tasks/${id}`, { enabled: false })
  server.tick(Date.now() + 2 * DAY)
  expect(notices()).toHaveLength(0)
  expect(await call('PATCH', `/schedule-tasks/${first.id}`, { enabled: true })).toMatchObject({
    nextRunAt: expect.any(String),
  })
})

test('a task of an earlier release that ran every other day is switched off with a message, and can be scheduled again', async () => {
  const { server, user, call, create, notices } = await open()
  const { id } = await create({ title: '吃药' })
  const tasks = server.world.records.table('scheduleTasks')
  tasks.update(tasks.find(user.id, id)!, { everyDays: 2, scheduleText: '每2天 23:00' })
  const later = Date.now() + 2 * DAY
  server.tick(later)
  expect(notices()).toMatchObject([{ content: expect.stringContaining('每2天') }])
  expect(await call('GET', `/schedule-tasks/${id}`)).toMatchObject({ enabled: false, runCount: 0 })
  await call('PATCH', `/schedule-tasks/${id}`, { frequency: 'daily', time: '23:00', enabled: true })
  server.tick(later)
  expect(await call('GET', `/schedule-tasks/${id}`)).toMatchObject({ scheduleText: '每天 23:00', runCount: 1 })
})

/*
 * Drives the habit API and the reminder job of a test server while `Date` stands still at half
 * past midnight on 12 March in Shanghai, still 11 March in UTC. Each test calls `start` for a
 * fresh server and a signed-in user, and sends its requests through `call`. Campaign habits and
 * chat messages are put straight into the world's records, and results are read back from replies,
 * records and the credit balance.
 */
import { creditsOf } from '../credits.ts'
import { addMessage } from '../messages.ts'
import { habitsOf } from '../resources/habits.ts'
import { createTestServer } from '../testServer.ts'

/** In Shanghai, it is already the next day at this moment. */
const LATE = '2026-03-11T16:30:00Z'

// Only `Date` is faked, so timers and other asynchronous work of the server still run in real
// time.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(LATE) }))
afterEach(() => void vi.useRealTimers())

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const response = await server.fetch(`http://127.0.0.1/api${path}`, {
      method,
      body: body && JSON.stringify(body),
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    })
    return { status: response.status, data: await response.json() }
  }
  await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'Asia/Shanghai' })
  return { server, user, call }
}

test("days count in the user's time zone, and a habit can be checked for the last week, but not for tomorrow", async () => {
  const { call } = await start()
  const { id } = (await call('POST', '/habits', { name: '晨跑' })).data
  const tick = async (date?: string) => (await call('POST', `/habits/${id}/check-in`, { date })).status
  expect(await tick()).toBe(200)
  // In order: today again, which is already checked, then tomorrow, eight days ago, a year ago,
  // and text that is no date.
  expect(await Promise.all(['2026-03-12', '2026-03-13', '2026-03-04', '2025-03-12', '1'].map(tick))).toEqual(
    Array(5).fill(400),
  )
  // Yesterday and the oldest day still accepted, seven days back.
  expect(await Promise.all(['2026-03-11', '2026-03-05'].map(tick))).toEqual([200, 200])
  const [habit] = (await call('GET', '/habits')).data
  // The 12th and 11th form the streak of 2, and the gap before them ends it. The 5th counts
  // towards the total of 3, but it lies in the previous week, because the 12th is a Thursday.
  expect(habit).toMatchObject({ todayChecked: true, currentStreak: 2, totalCount: 3, weeklyCount: 2 })
})

test('a habit ends after its last day, and users cannot set its reward', async () => {
  const { call } = await start()
  const made = { name: '冬泳', endDate: '2026-03-12', creditReward: 1000, isRewardLocked: true, isActive: false }
  const { data } = await call('POST', '/habits', made)
  expect(data).toMatchObject({ isActive: true })
  expect([data.creditReward, data.isRewardLocked]).toEqual([undefined, undefined])
  // Half past midnight on the 13th in Shanghai, one day past `endDate`. No request changes the
  // habit in between, so the passing of time alone ends it.
  vi.setSystemTime(new Date('2026-03-12T16:30:00Z'))
  expect((await call('GET', '/habits')).data[0].isActive).toBe(false)
})

test('a campaign pays once a day, and the name of its habit is fixed', async () => {
  const { server, user, call } = await start()
  // Inserted directly, because the API drops the reward fields, as the test above shows.
  const { id } = habitsOf(server.world).insert(user.id, { name: '每日签到', creditReward: 100, isRewardLocked: true })
  const before = creditsOf(server.world, user.id).balance()
  const earned = []
  // Each check-in is undone, so that the second one for today is not refused as a duplicate. It
  // still earns 0, and so does the one for yesterday.
  for (const date of [undefined, undefined, '2026-03-11']) {
    earned.push((await call('POST', `/habits/${id}/check-in`, { date })).data.creditReward)
    await call('DELETE', `/habits/${id}/check-in`)
  }
  expect(earned).toEqual([100, 0, 0])
  expect(creditsOf(server.world, user.id).balance()).toBe(before + 100)
  expect((await call('PUT', `/habits/${id}`, { name: '签到' })).status).toBe(400)
  expect((await call('PUT', `/habits/${id}`, { icon: '💪' })).data).toMatchObject({ name: '每日签到', icon: '💪' })
})

test('the card in the chat follows a new name and the deletion of its habit', async () => {
  const { server, user, call } = await start()
  const { id } = (await call('POST', '/habits', { name: '晨跑' })).data
  addMessage(server.world, user.id, { role: 'assistant', content: '', card: { type: 'habit', id, name: '晨跑' } })
  const card = () => server.records<{ card?: object }>('messages', user.id).at(-1)?.card
  await call('PUT', `/habits/${id}`, { name: '夜跑' })
  expect(card()).toMatchObject({ type: 'habit', name: '夜跑' })
  await call('DELETE', `/habits/${id}`)
  expect(card()).toMatchObject({ deleted: true })
})

test('a reminder names the open habits once, at their time', async () => {
  const { server, user, call } = await start()
  const at = (time: string) => Date.parse(`2026-03-12T${time}:00+08:00`)
  const remind = (name: string, reminderTime: string) =>
    call('POST', '/habits', { name, reminderEnabled: true, reminderTime })
  // Gives one string of joined names per reminder. Messages without `noticeHabits` yield an empty
  // array, which `flatMap` drops.
  const notices = () =>
    server
      .records<{ noticeHabits?: { name: string }[] }>('messages', user.id)
      .flatMap(({ noticeHabits }) => noticeHabits?.map(({ name }) => name).join() ?? [])
  // Its time had passed twenty minutes before it was created, so its first reminder is expected a
  // day later.
  await remind('已经过了', '00:10')
  await remind('喝水', '07:00')
  await remind('晨跑', '07:00')
  const { id } = (await remind('早起', '07:00')).data
  await call('POST', `/habits/${id}/check-in`, {})
  server.tick(at('06:59'))
  expect(notices()).toEqual([])
  server.tick(at('07:00'))
  server.tick(at('07:01'))
  expect(notices()).toEqual(['喝水,晨跑'])
  // On the 13th nothing is checked yet, so all four habits are named in a single message.
  server.tick(at('07:00') + 24 * 3600_000)
  expect(notices()).toEqual(['喝水,晨跑', '已经过了,喝水,晨跑,早起'])
})

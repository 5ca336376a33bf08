import { expect, test } from 'vitest'
import { createTestServer } from './testServer.ts'
import { dayAfter, userClock } from './userClock.ts'

test.each([
  ['Asia/Shanghai', '2026-12-24', '07:30', '2026-12-23T23:30:00.000Z'],
  ['America/New_York', '2026-03-08', '12:00', '2026-03-08T16:00:00.000Z'], // the clocks went forward that night
  ['America/New_York', '2026-03-07', '23:30', '2026-03-08T04:30:00.000Z'],
])('in %s %s %s is %s', async (timeZone, day, time, moment) => {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  await server.fetch('/api/users/me/assistant-settings/timezone', {
    method: 'PATCH',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify({ timeZone }),
  })
  const clock = userClock(server.world, user.id)
  expect(new Date(clock.at(day, time)).toISOString()).toBe(moment)
  expect([clock.day(moment), clock.time(moment)]).toEqual([day, time])
})

// At least one of these time zones always has another date than this computer. So the test notices if the server uses
// the computer's date.
test.each(['Pacific/Kiritimati', 'Etc/GMT+12'])(
  'new records without a date get the current day in %s',
  async (timeZone) => {
    const server = createTestServer()
    const { token, user } = await server.signIn()
    const send = async (method: string, path: string, body: object) => {
      const headers = { Authorization: `Bearer ${token}` }
      const answer = await server.fetch(`/api${path}`, { method, headers, body: JSON.stringify(body) })
      return (await answer.json()) as { date: string }
    }
    await send('PATCH', '/users/me/assistant-settings/timezone', { timeZone })
    const today = userClock(server.world, user.id).day()
    expect((await send('POST', '/todos', { title: '买菜' })).date).toBe(today)
    expect((await send('POST', '/diaries', { content: '雾' })).date).toBe(`${today}T00:00:00.000Z`)
  },
)

test('the day after the last of a month', () => expect(dayAfter('2026-02-28', 1)).toBe('2026-03-01'))

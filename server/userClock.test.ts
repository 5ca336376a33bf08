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

test('the day after the last of a month', () => expect(dayAfter('2026-02-28', 1)).toBe('2026-03-01'))

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { creditsOf } from './credits.ts'
import { assistantSettingsOf } from './settings/assistantSettings.ts'
import { createTestServer } from './testServer.ts'
import { createMemoryWorld } from './World.ts'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T04:00:00Z') }))
afterEach(() => void vi.useRealTimers())

test('balance, batches and entries agree, and credits that expire first are spent first', () => {
  const credits = creditsOf(createMemoryWorld(), 'lin')
  credits.earn(100, { label: '每日打卡', scene: 'system', expiresAt: new Date(Date.now() + 60_000).toISOString() })
  credits.spend(120, 'project_disk')
  expect(credits.batches().map(({ label, remaining }) => [label, remaining])).toEqual([
    ['每日打卡', 0],
    ['新人赠送', 480],
  ])
  expect(() => credits.spend(481, 'project_disk')).toThrow('积分不足')
  expect(credits.charge(1000, 'sandbox_job')).toBe(480)
  expect(credits.balance()).toBe(0)
  expect(credits.entries().map(({ amount, balanceAfter }) => [amount, balanceAfter])).toEqual([
    [-480, 0],
    [-120, 480],
    [100, 600],
    [500, 500],
  ])
})

test('daily rewards form one batch a month, and a used-up batch leaves the list after a while', () => {
  const credits = creditsOf(createMemoryWorld(), 'lin')
  for (const month of ['2026-03', '2026-03', '2026-04']) credits.earn(100, { label: '打卡：早起', month })
  credits.spend(550, 'chat')
  const listed = () => credits.batches().map(({ remaining, note }) => [remaining, note])
  const rest = [
    [150, '2 天'],
    [100, undefined],
  ]
  expect(listed()).toEqual([[0, undefined], ...rest])
  vi.setSystemTime(new Date('2026-04-05T04:00:00Z'))
  expect(listed()).toEqual(rest)
})

async function createAccount(timeZone: string) {
  const server = createTestServer()
  const { user } = await server.signIn()
  const flyTo = (zone: string) => assistantSettingsOf(server.world).change(user.id, { timeZone: zone })
  flyTo(timeZone)
  const usageAt = async (moment: string) => {
    vi.setSystemTime(new Date(moment))
    const { token } = await server.signIn()
    const answer = await server.fetch('/api/subscriptions/usage', { headers: { Authorization: `Bearer ${token}` } })
    const { credits } = (await answer.json()) as { credits: Record<string, number | string> }
    return [credits.grantedRemaining, credits.bonusBalance, credits.remaining, credits.monthResetDate]
  }
  return { flyTo, usageAt, credits: () => creditsOf(server.world, user.id) }
}

test('each month begins with 100 credits, which are spent first and expire at its end', async () => {
  const { usageAt, credits } = await createAccount('Asia/Shanghai')
  expect(await usageAt('2026-03-31T15:59:00Z')).toEqual([0, 500, 500, ''])
  const endOfApril = '2026-04-30T16:00:00.000Z'
  expect(await usageAt('2026-03-31T16:00:00Z')).toEqual([100, 500, 600, endOfApril])
  credits().spend(130, 'chat')
  expect(await usageAt('2026-04-30T15:59:00Z')).toEqual([0, 470, 470, endOfApril])
  expect(await usageAt('2026-04-30T16:00:00Z')).toEqual([100, 470, 570, '2026-05-31T16:00:00.000Z'])
  // The user doesn't open the app in June, so there is no grant for June.
  expect(await usageAt('2026-07-20T04:00:00Z')).toEqual([100, 470, 570, '2026-07-31T16:00:00.000Z'])
  const entries = credits().entries()
  expect(entries.map(({ type, amount, balanceAfter }) => [type, amount, balanceAfter])).toEqual([
    ['grant_monthly', 100, 570],
    ['lapse', -100, 470],
    ['grant_monthly', 100, 570],
    ['consume', -130, 470],
    ['grant_monthly', 100, 600],
    ['reward', 500, 500],
  ])
})

test('after flights over the date line each month still has one grant, and grants never overlap', async () => {
  const { flyTo, usageAt, credits } = await createAccount('Pacific/Auckland')
  const balanceIn = async (zone: string, moment: string) => {
    flyTo(zone)
    return (await usageAt(moment))[2]
  }
  expect(await balanceIn('Pacific/Auckland', '2026-03-31T12:00:00Z')).toBe(600)
  credits().spend(60, 'chat')
  expect(await balanceIn('Pacific/Honolulu', '2026-03-31T20:00:00Z')).toBe(540)
  expect(await balanceIn('Pacific/Honolulu', '2026-04-01T11:00:00Z')).toBe(540)
  expect(await balanceIn('Pacific/Honolulu', '2026-05-01T11:00:00Z')).toBe(600)
  credits().spend(60, 'chat')
  expect(await balanceIn('Pacific/Auckland', '2026-05-31T13:00:00Z')).toBe(600)
})

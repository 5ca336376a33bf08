import { afterEach, expect, test, vi } from 'vitest'
import { creditsOf } from './credits.ts'
import { createMemoryWorld } from './World.ts'

afterEach(() => vi.useRealTimers())

test('balance, batches and entries agree, and what lapses first is spent first', () => {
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

test('what comes every day is one part a month, and one that is used up leaves the list after a while', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T04:00:00Z') })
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

import { expect, test } from 'vitest'
import { creditsOf } from './credits.ts'
import { createMemoryWorld } from './World.ts'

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

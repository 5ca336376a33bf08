/*
 * Tests the task features at two levels. The first two tests render the whole home page against an
 * in-process server and check what the server has stored after the clicks, while the others call
 * the text functions directly with fixed times and values. Each test gets a new sign-in, and the
 * server is reset afterwards, so the page tests must create the goals and sessions they need
 * themselves.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { Toaster, toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import type { SystemProfile, SystemTask } from '@/services/SystemApi'
import { growthTasksOf } from '../../../server/growth/tasks'
import { createTestServer } from '../../../server/testServer'
import { describePool } from '../rewards/useRewardPool'
import { SystemHomePage } from '../system/SystemHomePage'
import { formatBoosterRemaining, formatTaskDeadline, getTaskGrade, realmProgress } from './taskTexts'

const server = createTestServer()
let userId: string

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  userId = (await signInTo(server)).id
})
// Toasts live outside the rendered tree, so one that is still open could otherwise appear in the
// next test.
afterEach(() => {
  toast.dismiss()
  server.dispose()
})

test('an accepted task stays when the others are dismissed, and its reward is paid even if the reload afterwards fails', async () => {
  const { unmount } = render(
    <>
      <SystemHomePage />
      <Toaster />
    </>,
  )
  // Each offered card has such a button, since cards out of view stay mounted. The first belongs
  // to the visible one.
  fireEvent.click((await screen.findAllByRole('button', { name: '接受任务' }))[0]!)
  await waitFor(() => expect(server.records('todos', userId)).toHaveLength(1))
  // The dismiss button is disabled while the acceptance is being sent, and a click before that
  // ends would do nothing.
  await waitFor(() =>
    expect(screen.getByRole<HTMLButtonElement>('button', { name: '今日不再弹出' }).disabled).toBe(false),
  )
  fireEvent.click(screen.getByRole('button', { name: '今日不再弹出' }))
  const book = growthTasksOf(server.world, userId)
  const statuses = () =>
    book
      .list()
      .map(({ status }) => status)
      .sort()
  // Dismissing sends a rejection for all three offered tasks, including the accepted one, which
  // must keep its status. The statuses are sorted because their order doesn't matter here.
  await waitFor(() => expect(statuses()).toEqual(['accepted', 'rejected', 'rejected']))
  unmount()

  const [todo] = server.records<{ id: string }>('todos', userId)
  // The focus time is recorded on the to-do that was created by accepting the task. After the page
  // is rendered again, the task is expected to be ready to claim.
  server.world.records.table('focusSessions').insert(userId, { todoId: todo!.id, actualSeconds: 1500 })
  render(
    <>
      <SystemHomePage />
      <Toaster />
    </>,
  )
  fireEvent.click(await screen.findByRole('button', { name: '领奖' }))
  const option = await screen.findByRole('button', { name: /40 枚/ })
  // Fails only the profile request, so the claim itself succeeds and just the reload after it goes
  // wrong.
  server.fail({ path: '/system/profile', status: 500 })
  fireEvent.click(option)
  // The second click must not claim again. The stored total of 40 coins and one completed task
  // proves it.
  fireEvent.click(option)
  expect(await screen.findByText('叮！任务完成')).toBeTruthy()
  // Lets outstanding promises and renders finish, so that a late error message would be on the
  // screen before the check that there is none.
  await act(async () => {})
  expect(screen.queryByText('领取失败，请稍后重试')).toBeNull()
  expect(server.records('growth', userId)).toMatchObject([{ coins: 40, tasksCompleted: 1 }])
})

test('a second task can be accepted while the first request is still running', async () => {
  for (const title of ['学木工', '跑步']) server.world.records.table('goals').insert(userId, { title, isActive: true })
  render(<SystemHomePage />)
  fireEvent.click(await screen.findByRole('button', { name: '今日不再弹出' }))
  // Slows the task requests down, so that the second click happens while the first acceptance is
  // still on its way.
  server.fail({ path: '/system/tasks', delay: 60 })
  await waitFor(() => expect(screen.getAllByRole('button', { name: '领取' })).toHaveLength(2))
  // Both clicks follow each other without waiting. A busy state shared by the cards would swallow
  // the second one.
  for (const take of screen.getAllByRole('button', { name: '领取' })) fireEvent.click(take)
  await waitFor(() => expect(server.records('todos', userId)).toHaveLength(2))
})

/**
 * Months count from 0, so this is 12 March at 19:00.
 */
const now = new Date(2026, 2, 12, 19)
// The cases cover a midnight that belongs to the day before, half a minute rounded up to one, a
// one-digit hour and minute, a month boundary and a deadline in the past. The 461 hours are 19
// days of 24 hours plus 5.
test.each([
  [new Date(2026, 2, 13), '今日 24:00 截止 · 剩余 5 小时'],
  [new Date(2026, 2, 12, 19, 0, 30), '今日 19:00 截止 · 剩余 1 分钟'],
  [new Date(2026, 2, 13, 9, 5), '明日 09:05 截止 · 剩余 14 小时'],
  [new Date(2026, 3, 1), '3月31日 24:00 截止 · 剩余 461 小时'],
  [new Date(2026, 2, 12, 18), '已截止'],
])('the deadline %s is formatted', (deadline, text) =>
  expect(formatTaskDeadline(deadline.toISOString(), now)).toBe(text),
)

test('grades, levels, boosters and the summary of the reward pool', () => {
  const grade = (category: SystemTask['category'], own?: string) =>
    getTaskGrade({ category, criterion: { grade: own } })
  // An own grade wins over the category, a missing one falls back to it, and so does the unknown
  // X.
  expect([grade('main', 'S'), grade('hidden'), grade('ai', 'X')]).toEqual(['S', 'SS', 'B'])
  const at = (nextLevelGrowth: number | null) =>
    realmProgress({ growthValue: 250, currentLevelGrowth: 100, nextLevelGrowth } as SystemProfile)
  expect([at(300), at(null)]).toEqual([
    { percent: 75, remaining: 50 },
    { percent: 100, remaining: null },
  ])
  expect(formatBoosterRemaining(new Date(59.5 * 60_000).toISOString(), 0)).toBe('1 小时 0 分')

  const items = [50, 80, 120].map((cost) => ({ cost, status: 'active' }) as never)
  // A balance of 60 covers only the reward for 50. With 30, the cheapest one is still 20 away.
  expect([60, 30].map((balance) => describePool(items, balance, '星币').text)).toEqual([
    '1 个奖励可以兑换了',
    '再攒 20 星币即可解锁奖励',
  ])
})

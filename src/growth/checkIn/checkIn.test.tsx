import { fireEvent, render, screen } from '@testing-library/react'
import { Toaster, toast } from 'sonner'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { db } from '@/localdata/db'
import { writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { CheckInApi } from '@/services/CheckInApi'
import { createTestServer } from '../../../server/testServer'
import { formatBytes, sendCheckIn } from './checkIn'
import { CheckInPage } from './CheckInPage'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await signInTo(server)
})
afterEach(() => {
  toast.dismiss()
  vi.restoreAllMocks()
  return db.outbox.clear()
})

test('a check-in on another device is shown here, however recent the cached copy is', async () => {
  await writeQueryCache(['checkin', 'status'], await CheckInApi.getStatus())
  const headers = { Authorization: `Bearer ${localStorage.getItem('token')}` }
  expect((await server.fetch('/api/checkin', { method: 'POST', headers })).ok).toBe(true)
  render(<CheckInPage />)
  expect(await screen.findByText('今日已打卡')).toBeTruthy()
})

test('on a slow connection the day is marked at once, and the streak is updated later', async () => {
  render(<CheckInPage />)
  const button = await screen.findByRole('button', { name: '打卡' })
  server.fail({ path: '/checkin/status', delay: 1500, times: 1 })
  fireEvent.click(button)
  expect(await screen.findByText('已打卡 1 次 · 连续 0 天')).toBeTruthy()
  expect(screen.queryByRole('button', { name: '打卡' })).toBeNull()
  expect(await screen.findByText('已打卡 1 次 · 连续 1 天')).toBeTruthy()
})

test('a queued check-in stays marked, even while the server does not know it yet', async () => {
  render(<CheckInPage />)
  const button = await screen.findByRole('button', { name: '打卡' })
  server.fail({ path: '/checkin', method: 'POST', status: 503, times: 1 })
  fireEvent.click(button)
  await screen.findByText('今日已打卡')
  await new Promise((resolve) => setTimeout(resolve, 250))
  expect(screen.getByText('已打卡 1 次 · 连续 0 天')).toBeTruthy()
})

test("offline, yesterday's cached status still allows a check-in today, and two clicks are queued once", async () => {
  const yesterday = new Date(Date.now() - 24 * 3600_000).toLocaleDateString('sv')
  const last30Days = [{ date: yesterday, streakDays: 4 }]
  const copy = { todayCheckedIn: true, totalCheckIns: 4, currentStreak: 4, last30Days }
  await writeQueryCache(['checkin', 'status'], copy)
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  render(
    <>
      <CheckInPage />
      <Toaster />
    </>,
  )
  const button = await screen.findByRole('button', { name: '打卡' })
  fireEvent.click(button)
  fireEvent.click(button)
  expect(await screen.findByText('已记录今日打卡')).toBeTruthy()
  expect(await screen.findByText('今日已打卡')).toBeTruthy()
  expect(screen.getByText('已打卡 5 次 · 连续 4 天')).toBeTruthy()

  vi.restoreAllMocks()
  const waiting = await db.outbox.toArray()
  expect(waiting.map(({ entity }) => entity)).toEqual(['checkin'])
  await sendCheckIn(waiting[0]!)
  // The server refuses a second check-in on the same day. That must not count as a failure.
  await sendCheckIn(waiting[0]!)
  expect(server.records('checkIns', localStorage.getItem('userId')!)).toHaveLength(1)
})

test('byte sizes are formatted', () => {
  expect([0, 1536, 50 * 1024 ** 2, 2 * 1024 ** 3].map(formatBytes)).toEqual(['0 B', '1.5 KB', '50 MB', '2 GB'])
})

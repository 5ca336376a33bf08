import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { Toaster, toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { HabitCheckInList } from '@/home/notices/HabitCheckInList'
import { HabitsApi, type Habit } from '@/services/HabitsApi'
import { createTestServer } from '../../../server/testServer'
import { habitBody, habitForm } from './editor/habitForm'
import { HabitsPage } from './page/HabitsPage'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 21) })
  await signInTo(server)
})
afterEach(() => {
  toast.dismiss()
  server.dispose()
  vi.useRealTimers()
})

const open = () =>
  render(
    <>
      <HabitsPage />
      <Toaster />
    </>,
  )
const tick = (name: string) => screen.findByRole<HTMLButtonElement>('button', { name })
const press = async (name: string) => {
  const button = await tick(name)
  await waitFor(() => expect(button.disabled).toBe(false))
  fireEvent.click(button)
  fireEvent.click(button)
}

test("a check-in on the page is shown in the chat's reminder and vice versa, and a double click counts once", async () => {
  const { id } = await HabitsApi.create({ name: '晨跑' })
  const { unmount } = open()
  const chat = render(<HabitCheckInList habits={[{ id, name: '晨跑' }]} createdAt={new Date().toISOString()} />)
  await press('今日打卡：晨跑')
  expect(await screen.findByText('打卡成功')).toBeTruthy()
  expect(await chat.findByText('已打卡')).toBeTruthy()
  await press('取消今日打卡：晨跑')
  fireEvent.click(await chat.findByRole('button', { name: '晨跑：打卡' }))
  expect(await tick('取消今日打卡：晨跑')).toBeTruthy()
  expect(await HabitsApi.getRecords('2026-03-01', '2026-03-31')).toHaveLength(1)
  unmount()
})

test('a missed check-in can be added within a week, and older ones can only be removed', async () => {
  await HabitsApi.create({ name: '晨跑' })
  open()
  await press('2026-03-05')
  fireEvent.click(await within(await screen.findByRole('dialog')).findByRole('button', { name: '打卡：晨跑' }))
  expect(await screen.findByText('补卡成功')).toBeTruthy()
  await screen.findByRole('button', { name: '取消打卡：晨跑' })
  fireEvent.click(screen.getByRole('button', { name: '关闭' }))

  vi.setSystemTime(new Date(2026, 2, 13, 7))
  act(() => void fireEvent(document, new Event('visibilitychange')))
  await waitFor(async () => expect((await tick('2026-03-13')).getAttribute('aria-current')).toBe('date'))
  await press('2026-03-05，有打卡记录')
  await screen.findByText('仅支持补最近 7 天；已有记录可取消。')
  await waitFor(async () => expect((await tick('取消打卡：晨跑')).disabled).toBe(false))
  fireEvent.click(await tick('取消打卡：晨跑'))
  await waitFor(async () => expect((await tick('打卡：晨跑')).disabled).toBe(true))
  expect(await HabitsApi.getRecords('2026-03-01', '2026-03-31')).toEqual([])
})

test('after a failed reload the list stays visible, but check-ins are disabled until a reload succeeds', async () => {
  await HabitsApi.create({ name: '晨跑' })
  open()
  await waitFor(async () => expect((await tick('今日打卡：晨跑')).disabled).toBe(false))
  server.fail({ path: '/habits', method: 'GET', status: 500 })
  await waitFor(() => {
    // When the window gets the focus, the page reloads the list, unless it is already loading. So the test
    // repeats this until a reload has failed.
    vi.setSystemTime(Date.now() + 2000)
    fireEvent.focus(window)
    expect(screen.getByText('加载失败，当前记录可能不是最新。')).toBeTruthy()
  })
  expect((await tick('今日打卡：晨跑')).disabled).toBe(true)
  server.dispose()
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  await waitFor(async () => expect((await tick('今日打卡：晨跑')).disabled).toBe(false))
})

test('a habit that another device has deleted can be deleted here without an error', async () => {
  const { id } = await HabitsApi.create({ name: '晨跑' })
  open()
  fireEvent.click(await tick('编辑习惯：晨跑'))
  await apiClient.delete(`/habits/${id}`)
  fireEvent.click(await tick('删除习惯'))
  fireEvent.click(await tick('确认删除'))
  expect(await screen.findByText('习惯已删除')).toBeTruthy()
  expect(await screen.findByText('还没有习惯，创建第一个习惯开始坚持吧')).toBeTruthy()
})

test('the request for a habit contains only the fields that apply', () => {
  const form = { ...habitForm(), name: ' 晨跑 ', reminderTime: '06:30' }
  expect(habitBody({ ...form, frequencyType: 'weekly', reminderEnabled: true })).toMatchObject({
    name: '晨跑',
    weeklyTarget: 3,
    reminderTime: '06:30',
  })
  expect(Object.keys(habitBody(form))).not.toContain('weeklyTarget')
  expect(Object.keys(habitBody(form))).not.toContain('reminderTime')
  const locked = habitForm({ name: '每日签到', icon: '⭐', startDate: toLocalDateKey() } as Habit)
  expect(Object.keys(habitBody(locked, true)).sort()).toEqual(['frequencyType', 'icon', 'reminderEnabled'])
})

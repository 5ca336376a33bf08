/*
 * Checks the check-in list through what the user sees, with HabitsApi answering from spies. The
 * tests change the answer of `list` between two loads and then fire the browser event that stands
 * for the user's return, so they cover the reloading as well as the buttons.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { HabitsApi, type Habit } from '@/services/HabitsApi'
import { HabitCheckInList } from './HabitCheckInList'

test('a habit is checked in once; offline, an error is shown and the button can be tapped again', async () => {
  // No answer in this test has `todayChecked`, so the final "已打卡" comes from the check-in made
  // here, not from the list.
  vi.spyOn(HabitsApi, 'list').mockResolvedValue([{ id: 'h' } as Habit])
  const checkIn = vi.spyOn(HabitsApi, 'checkIn').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const complain = vi.spyOn(toast, 'error')
  render(<HabitCheckInList habits={[{ id: 'h', name: '晨跑' }]} createdAt={new Date().toISOString()} />)
  const button = screen.getByRole('button', { name: '晨跑：打卡' })
  fireEvent.click(button)
  await waitFor(() => expect(complain).toHaveBeenCalledWith('打卡失败，请检查网络后重试'))

  checkIn.mockClear().mockResolvedValue({ creditReward: 5 })
  // The button stays disabled until the failed request has been cleaned up, and a click before
  // that would be lost.
  await waitFor(() => expect(button).toHaveProperty('disabled', false))
  fireEvent.click(button)
  // The second tap comes while the first request is running, and must not send another.
  fireEvent.click(button)
  await screen.findByText('已打卡')
  expect(checkIn).toHaveBeenCalledOnce()
})

test('a chat left open past midnight offers the habits of the new day', async () => {
  // Only `Date` is faked. `waitFor` and the `find` queries need real timers.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 21) })
  const list = vi.spyOn(HabitsApi, 'list').mockResolvedValueOnce([{ id: 'h', todayChecked: true } as Habit])
  render(<HabitCheckInList habits={[{ id: 'h', name: '晨跑' }]} createdAt={new Date().toISOString()} />)
  await screen.findByText('已打卡')
  list.mockResolvedValue([{ id: 'h' } as Habit])
  // From 21:00 to 7:00 is 10 hours, so the reminder is still within its 24 hours although the day
  // has changed.
  vi.setSystemTime(new Date(2026, 2, 13, 7))
  fireEvent(document, new Event('visibilitychange'))
  expect(await screen.findByRole('button', { name: '晨跑：打卡' })).toBeTruthy()
  vi.useRealTimers()
})

test('when the user returns, a check-in that was undone elsewhere is open again', async () => {
  const list = vi.spyOn(HabitsApi, 'list').mockResolvedValue([{ id: 'h', todayChecked: true } as Habit])
  render(<HabitCheckInList habits={[{ id: 'h', name: '晨跑' }]} createdAt={new Date().toISOString()} />)
  await screen.findByText('已打卡')
  // The day is the same here, so the list isn't remounted: the new answer alone must reopen the
  // habit.
  list.mockResolvedValue([{ id: 'h', todayChecked: false } as Habit])
  fireEvent.focus(window)
  expect(await screen.findByRole('button', { name: '晨跑：打卡' })).toBeTruthy()
})

test('a reminder shows the new name of a habit, and offers no check-in for a deleted one', async () => {
  vi.spyOn(HabitsApi, 'list').mockResolvedValue([{ id: 'h', name: '夜跑' } as Habit])
  const habits = [
    { id: 'h', name: '晨跑' },
    { id: 'gone', name: '早睡' },
  ]
  render(<HabitCheckInList habits={habits} createdAt={new Date().toISOString()} />)
  await screen.findByText('已删除')
  // Comparing the whole array also proves that the deleted habit has no button.
  expect(screen.getAllByRole('button')).toEqual([screen.getByRole('button', { name: '夜跑：打卡' })])
})

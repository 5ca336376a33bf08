import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { HabitsApi } from '@/services/HabitsApi'
import { HabitCheckInList } from './HabitCheckInList'

test('a habit is checked in once; without a link it says so and can be tapped again', async () => {
  vi.spyOn(HabitsApi, 'list').mockResolvedValue([])
  const checkIn = vi.spyOn(HabitsApi, 'checkIn').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const complain = vi.spyOn(toast, 'error')
  render(<HabitCheckInList habits={[{ id: 'h', name: '晨跑' }]} createdAt={new Date().toISOString()} />)
  const button = screen.getByRole('button', { name: '晨跑：打卡' })
  fireEvent.click(button)
  await waitFor(() => expect(complain).toHaveBeenCalledWith('打卡失败，请检查网络后重试'))

  checkIn.mockClear().mockResolvedValue({ creditReward: 5 })
  await waitFor(() => expect(button).toHaveProperty('disabled', false))
  fireEvent.click(button)
  fireEvent.click(button)
  await screen.findByText('已打卡')
  expect(checkIn).toHaveBeenCalledOnce()
})

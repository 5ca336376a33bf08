import { fireEvent, render, screen } from '@testing-library/react'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { WorkoutPlayer } from './WorkoutPlayer'

test('a workout that is left by the browser’s back button is recorded', async () => {
  localStorage.setItem('userId', 'ann')
  const save = vi.spyOn(WorkoutApi, 'createSession').mockResolvedValue({})
  const now = vi.spyOn(Date, 'now')
  const step = { id: 'a', title: '拉伸', type: 'time', durationSeconds: 300, sets: 1 }
  const plan = { id: 'plan', title: '放松', steps: [step] } as WorkoutPlan
  const { unmount } = render(<WorkoutPlayer plan={plan} onExit={vi.fn()} onEditStep={vi.fn()} />)
  fireEvent.click(screen.getByRole('button', { name: '开始训练' }))
  now.mockReturnValue(Date.now() + 60_000)
  unmount()
  await vi.waitFor(() => expect(save).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ actualSeconds: 60 })))
})

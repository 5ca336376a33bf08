import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { ApiError } from '@/core/http/ApiError'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { WorkoutPlayer } from './WorkoutPlayer'
import { WorkoutPlayerPage } from './WorkoutPlayerPage'

const step = { id: 'a', title: '拉伸', type: 'time', durationSeconds: 300, sets: 1 }
const plan = { id: 'plan', title: '放松', steps: [step] } as WorkoutPlan
const open = () => render(<WorkoutPlayer plan={plan} onExit={vi.fn()} onEditStep={vi.fn()} />)

test('a workout that is left by the browser’s back button is recorded', async () => {
  localStorage.setItem('userId', 'ann')
  const save = vi.spyOn(WorkoutApi, 'createSession').mockResolvedValue({})
  const now = vi.spyOn(Date, 'now')
  const { unmount } = open()
  fireEvent.click(screen.getByRole('button', { name: '开始训练' }))
  now.mockReturnValue(Date.now() + 60_000)
  unmount()
  await vi.waitFor(() => expect(save).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ actualSeconds: 60 })))
})

test('after a reload, a workout continues where it was', async () => {
  vi.useFakeTimers()
  const first = open()
  fireEvent.click(screen.getByRole('button', { name: '开始训练' }))
  act(() => void vi.advanceTimersByTime(60_000))
  // A reload doesn't unmount the first player.
  const second = within(open().container)
  expect(second.getByText(/^1:0\d$/)).toBeTruthy()
  fireEvent.click(second.getByRole('button', { name: '继续' }))
  expect(second.getByRole('button', { name: '暂停' })).toBeTruthy()
  first.unmount()
  vi.useRealTimers()
})

test('a running workout goes on when its course is deleted elsewhere, and a todo without its course starts the timer', async () => {
  const load = vi.spyOn(WorkoutApi, 'getPlan').mockResolvedValue(plan)
  window.history.replaceState(null, '', '/workout/play?id=plan&todoId=stretch')
  const { unmount } = render(<WorkoutPlayerPage />)
  fireEvent.click(await screen.findByRole('button', { name: '开始训练' }))
  load.mockClear().mockRejectedValue(new ApiError('课程不存在', 404))
  recordsChanged('workout')
  await vi.waitFor(() => expect(load).toHaveBeenCalled())
  await act(() => new Promise((done) => setTimeout(done)))
  expect(window.location.pathname).toBe('/workout/play')
  expect(screen.getByRole('button', { name: '暂停' })).toBeTruthy()
  unmount()

  window.history.replaceState(null, '', '/workout/play?id=other&todoId=stretch')
  render(<WorkoutPlayerPage />)
  await vi.waitFor(() => expect(window.location.href).toMatch(/\/focus\?todoId=stretch$/))
})

/*
 * Takes the portrait page through two generation jobs, one that finishes and one that fails, with
 * `SoulApi` replaced by spies and the polling driven by fake timers.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { SoulApi, type SoulDocument } from '@/services/SoulApi'
import { SoulProfilePage } from './SoulProfilePage'

const EARLIER: SoulDocument = { status: 'done', content: '你喜欢海', version: 1 }

test('a finished portrait is shown at once, and after a failure the old one stays visible with the reason', async () => {
  vi.spyOn(SoulApi, 'getAssistantSoul').mockResolvedValue({ content: '我是小汐' })
  const user = vi.spyOn(SoulApi, 'getUserSoul').mockResolvedValue(EARLIER)
  vi.spyOn(SoulApi, 'refreshUserSoul').mockResolvedValue({ jobId: 'job' })
  const status = vi.spyOn(SoulApi, 'getGenerationStatus')
  render(
    <AuthContext value={{ user: { id: 'u' } } as unknown as AuthContextValue}>
      <SoulProfilePage />
    </AuthContext>,
  )
  await screen.findByText('我是小汐')
  const choose = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
  // Switched on after the first load. The clock also advances by itself, so waiting helpers don't
  // hang.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const begin = (answer: SoulDocument) => {
    status.mockResolvedValue(answer)
    return act(async () => choose('刷新画像'))
  }
  // Longer than the polling interval of 3000 ms, so one call covers one poll.
  const wait = () => act(() => vi.advanceTimersByTimeAsync(3500))
  choose('用户画像')
  user.mockResolvedValue({ ...EARLIER, content: '你开始学木工' })
  await begin({ status: 'done', content: '你开始学木工', version: 2 })
  choose('管家灵魂')
  // One poll fails, but the job continues on the server.
  status.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  // The first wait meets the network error, the second one gets `done`.
  await wait()
  await wait()
  // The assistant tab was chosen above, so this text also proves that finishing switches to the
  // user tab.
  expect(screen.getByText('你开始学木工')).toBeTruthy()

  await begin({ status: 'failed', failingReason: '积分不足' })
  await wait()
  // Once in the alert, once beside the status.
  expect(screen.getAllByText('积分不足')).toHaveLength(2)
  expect(screen.getByText('你开始学木工')).toBeTruthy()
  vi.useRealTimers()
})

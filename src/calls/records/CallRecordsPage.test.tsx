import { fireEvent, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { AiApi } from '@/services/AiApi'
import { createTestServer } from '../../../server/testServer'
import { CallRecordsPage } from './CallRecordsPage'

test('each page has twenty calls, and the first one is available offline', async () => {
  const server = createTestServer()
  await signInTo(server)
  for (let call = 0; call < 21; call += 1)
    await AiApi.saveCallRecord({ clientId: String(call), durationSec: call, transcript: [] })
  const { unmount } = render(<CallRecordsPage />)
  const cards = () => screen.findAllByRole('heading', { name: /^与.*通话$/ })
  expect(await cards()).toHaveLength(20)
  expect(screen.getAllByRole('heading', { name: /^今天 周/ })).toHaveLength(1)
  fireEvent.click(screen.getByRole('button', { name: '加载更多' }))
  await vi.waitFor(async () => expect(await cards()).toHaveLength(21))
  expect(screen.queryByRole('button', { name: '加载更多' })).toBeNull()
  unmount()

  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  render(<CallRecordsPage />)
  expect(await cards()).toHaveLength(20)
})

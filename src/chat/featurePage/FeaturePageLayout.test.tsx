/*
 * Renders the whole page frame against a test server, with `fetch` replaced by a function that
 * records each address and can act as if the network were down. The setup signs in before each
 * test, and the tests then read the recorded addresses to see what the page requested.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { createTestServer } from '../../../server/testServer'
import { FeaturePageLayout } from './FeaturePageLayout'
// The page loads this module lazily. Load it before the tests, so that they don't time out on a busy machine.
import './FeatureChat'

let asked: string[]
let isAway: boolean

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  asked = []
  isAway = false
  // The address is recorded before the network check, so failed requests are listed too. The
  // thrown `TypeError` is what a browser's `fetch` rejects with when it gets no connection.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    asked.push(url)
    if (isAway) throw new TypeError('Failed to fetch')
    return server.fetch(url, init)
  })
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  // Emptied again after signing in, so that a test sees only requests made from its own rendering
  // on.
  asked = []
})

test('a page without a chat has only the frame, and requests no conversation', async () => {
  const { rerender } = render(
    <FeaturePageLayout title="相册" showChatHistory={false} showChatInput={false} isLoading>
      照片
    </FeaturePageLayout>,
  )
  // While `isLoading` is set, the spinner takes the place of the children.
  expect(screen.queryByText('照片')).toBeNull()
  rerender(
    <FeaturePageLayout title="相册" showChatHistory={false} showChatInput={false}>
      照片
    </FeaturePageLayout>,
  )
  expect([screen.queryByText('照片') !== null, screen.queryByRole('textbox'), asked]).toEqual([true, null, []])
})

test('a message about the page that can’t be sent is reported as failed, and returns to the field', async () => {
  const said = vi.spyOn(earlyToast, 'error')
  render(
    <FeaturePageLayout title="相册" scene="album">
      照片
    </FeaturePageLayout>,
  )
  const field = await screen.findByRole<HTMLTextAreaElement>('textbox')
  // The network may go away only after the history request has passed the check in the stub.
  // Otherwise the history would fail to load as well, and the test would no longer be about
  // sending alone.
  await waitFor(() => expect(asked.some((url) => url.includes('chat-history'))).toBe(true))
  isAway = true
  fireEvent.change(field, { target: { value: '去年夏天的海' } })
  fireEvent.click(screen.getByTestId('chat-send-button'))
  await waitFor(() => expect(said).toHaveBeenCalledWith('发送失败，内容已保留在输入框', expect.anything()))
  await waitFor(() => expect(field.value).toBe('去年夏天的海'))
  expect(screen.getByText('照片')).toBeTruthy()
})

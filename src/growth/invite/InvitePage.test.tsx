import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../server/testServer'
import { InvitePage } from './InvitePage'

test('the code is marked as copied once it was, and not while there is none', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const server = createTestServer()
  const user = await signInTo(server)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const auth = { user, isAuthenticated: true, isLoading: false } as unknown as AuthContextValue
  const show = () =>
    render(
      <AuthContext value={auth}>
        <InvitePage />
      </AuthContext>,
    )
  const seen = async () => {
    const button = await screen.findByRole<HTMLButtonElement>('button', { name: '复制邀请码' })
    return { button, isMarked: () => button.querySelector('.lucide-check') !== null }
  }
  const { unmount } = show()
  const without = await seen()
  expect([without.button.disabled, without.isMarked()]).toEqual([true, false])
  unmount()

  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  show()
  const { button, isMarked } = await seen()
  await waitFor(() => expect(button.disabled).toBe(false))
  fireEvent.click(button)
  await waitFor(() => expect(isMarked()).toBe(true))
})

import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../server/testServer'
import { InvitePage } from './InvitePage'

test('a failed reading says so, and the code is marked as copied once it was', async () => {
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
  const { unmount } = show()
  await screen.findByText('邀请信息加载失败')
  unmount()

  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  show()
  const button = await screen.findByRole('button', { name: '复制邀请码' })
  expect(button.querySelector('.lucide-check')).toBeNull()
  fireEvent.click(button)
  await waitFor(() => expect(button.querySelector('.lucide-check')).not.toBeNull())
})

import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../server/testServer'
import { InvitePage } from './InvitePage'

const showTo = (user: unknown) =>
  render(
    <AuthContext value={{ user, isAuthenticated: true, isLoading: false } as unknown as AuthContextValue}>
      <InvitePage />
    </AuthContext>,
  )

test('a failed request shows an error, and the copy button shows a check mark after copying', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const server = createTestServer()
  const user = await signInTo(server)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const show = () => showTo(user)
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

test('an invitation code keeps its case in the field and is sent in capitals', async () => {
  showTo(await signInTo(createTestServer()))
  const send = vi.spyOn(globalThis, 'fetch')
  const field = await screen.findByLabelText<HTMLInputElement>('好友的邀请码')
  fireEvent.change(field, { target: { value: 'k7xy' } })
  expect(field.value).toBe('k7xy')
  fireEvent.submit(field.form!)
  await waitFor(() => expect(send.mock.lastCall![1]!.body).toBe('{"code":"K7XY"}'))
})

import { render, screen } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { WebPageApi, type WebPage } from '@/services/WebPageApi'
import { WebPageViewPage } from './WebPageViewPage'

test('the title of a cached page stays hidden until the server has had time to refuse access', async () => {
  localStorage.setItem('userId', 'u')
  history.replaceState(null, '', '/pages?token=trip')
  const open = () =>
    render(
      <AuthContext value={{ isAuthenticated: true, isLoading: false } as AuthContextValue}>
        <WebPageViewPage />
      </AuthContext>,
    )
  const page = { token: 'trip', title: '三天的行程', html: '<p>海</p>' } as WebPage
  const ask = vi.spyOn(WebPageApi, 'getByToken').mockResolvedValue(page)
  const before = open()
  await screen.findAllByText('三天的行程')
  before.unmount()

  ask.mockReturnValue(new Promise(() => {}))
  open()
  expect(screen.queryByText('三天的行程')).toBeNull()
  await screen.findAllByText('三天的行程')
})

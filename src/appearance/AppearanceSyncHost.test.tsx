import { render } from '@testing-library/react'
import * as auth from '@/auth/useAuth'
import { useThemeStore } from '@/shell/theme/themeStore'
import { AppearanceSyncHost } from './AppearanceSyncHost'

const session = (sessionStatus: string, userId?: string) =>
  vi.spyOn(auth, 'useAuth').mockReturnValue({
    isLoading: false,
    sessionStatus,
    user: userId ? { id: userId } : null,
    token: userId ? 'token' : null,
  } as ReturnType<typeof auth.useAuth>)

beforeEach(() => {
  localStorage.setItem('token', 'token')
  vi.stubGlobal('fetch', async () => Response.json({ theme: null, companion: null }))
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['signs out', 'first-run', { theme: 'purple', glass: true, _appearanceOwnerId: null }],
  ['has an expired session', 'expired-needs-login', { theme: 'forest', glass: false, _appearanceOwnerId: 'ann' }],
])('the appearance when the user %s', (_, status, expected) => {
  session('offline-authed', 'ann')
  const { rerender } = render(<AppearanceSyncHost />)
  useThemeStore.getState().setTheme('forest')
  useThemeStore.getState().setGlass(false)
  session(status)
  rerender(<AppearanceSyncHost />)
  expect(useThemeStore.getState()).toMatchObject(expected)
})

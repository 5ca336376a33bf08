/*
 * Opens the callback page with a successful and a failed response, and checks that it replaces its
 * own history entry.
 */
import { render, waitFor } from '@testing-library/react'
import { AuthApi } from '@/services/AuthApi'
import { AuthContext, type AuthContextValue } from '../useAuth'
import { createOAuthState } from './oauthState'
import { WechatBindCallbackPage } from './WechatBindCallbackPage'

// The queries are functions, so that the `state` is created and kept while the test runs.
test.each([
  ['with a code, which works only once', () => `code=1&state=${createOAuthState()}`],
  ['with an error', () => 'error=denied'],
])('the back button does not return to the page that handles the response from WeChat, %s', async (_, query) => {
  vi.spyOn(console, 'error').mockReturnValue(undefined)
  vi.spyOn(AuthApi, 'bindWechat').mockResolvedValue({} as never)
  history.replaceState(null, '', `/profile/security/wechat-callback?${query()}`)
  // Pushing the next page would make this number grow; replacing leaves it unchanged.
  const pages = history.length
  render(
    <AuthContext value={{ setUser: vi.fn() } as unknown as AuthContextValue}>
      <WechatBindCallbackPage />
    </AuthContext>,
  )
  await waitFor(() => expect(location.pathname).toBe('/profile/security'))
  expect(history.length).toBe(pages)
})

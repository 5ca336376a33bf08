import { render, waitFor } from '@testing-library/react'
import { AuthApi } from '@/services/AuthApi'
import { AuthContext, type AuthContextValue } from '../useAuth'
import { createOAuthState } from './oauthState'
import { WechatBindCallbackPage } from './WechatBindCallbackPage'

test('going back after binding WeChat does not open the page with the used code again', async () => {
  vi.spyOn(AuthApi, 'bindWechat').mockResolvedValue({} as never)
  history.replaceState(null, '', `/profile/security/wechat-callback?code=1&state=${createOAuthState()}`)
  const pages = history.length
  render(
    <AuthContext value={{ setUser: vi.fn() } as unknown as AuthContextValue}>
      <WechatBindCallbackPage />
    </AuthContext>,
  )
  await waitFor(() => expect(location.pathname + location.search).toBe('/profile/security'))
  expect(history.length).toBe(pages)
})

import { render } from '@testing-library/react'
import { createTestServer } from '../../../server/testServer'
import { AuthContext, type AuthContextValue } from '../useAuth'
import { redirectToWechat, SIGN_IN_CALLBACK } from './redirectToWechat'
import { WechatBindCallbackPage } from './WechatBindCallbackPage'

test.each([
  [SIGN_IN_CALLBACK, '/login', '/invite'],
  ['/profile/security/wechat-callback', '/profile/security', '/create-diary'],
])('%s: WeChat opens from %s, but not if the user has moved to %s meanwhile', async (callback, page, next) => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const open = vi.spyOn(location, 'assign').mockReset()
  history.replaceState(null, '', page)
  await redirectToWechat(callback)
  expect(open).toHaveBeenCalledOnce()
  const late = redirectToWechat(callback)
  history.replaceState(null, '', next)
  await late
  expect(open).toHaveBeenCalledOnce()
})

test('the back button does not return to the page that handles the response from WeChat', () => {
  vi.spyOn(console, 'error').mockReturnValue(undefined)
  history.replaceState(null, '', '/profile/security/wechat-callback?error=denied')
  const { length } = history
  render(
    <AuthContext value={{} as AuthContextValue}>
      <WechatBindCallbackPage />
    </AuthContext>,
  )
  expect([location.pathname, history.length]).toEqual(['/profile/security', length])
})

/*
 * Runs the redirect against the test server and counts how often the browser would leave the app.
 */
import { createTestServer } from '../../../server/testServer'
import { redirectToWechat, SIGN_IN_CALLBACK } from './redirectToWechat'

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
  // Not awaited yet, so the path changes while the request for WeChat's address is still pending.
  // The count must then stay at one.
  const late = redirectToWechat(callback)
  history.replaceState(null, '', next)
  await late
  expect(open).toHaveBeenCalledOnce()
})

import { normalizeRoutePath } from '@/core/pages/routePath'
import { WechatAuthApi } from '@/services/WechatAuthApi'
import { keepOAuthState } from './oauthState'

export const SIGN_IN_CALLBACK = '/auth/wechat/callback'

/**
 * Opens WeChat's own page, which returns to `callbackPath`. Does nothing if the user has left the current page
 * meanwhile.
 */
export async function redirectToWechat(callbackPath: string): Promise<void> {
  const { url } = await WechatAuthApi.getWebAuthUrl(location.origin + callbackPath)
  // The page on which the user pressed the button, such as `/profile/security` for `/profile/security/wechat-callback`.
  const askedOn = callbackPath === SIGN_IN_CALLBACK ? '/login' : callbackPath.slice(0, callbackPath.lastIndexOf('/'))
  if (normalizeRoutePath(location.pathname) === askedOn) location.assign(keepOAuthState(url))
}

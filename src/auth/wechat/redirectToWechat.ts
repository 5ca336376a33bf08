import { normalizeRoutePath } from '@/core/pages/routePath'
import { WechatAuthApi } from '@/services/WechatAuthApi'
import { keepOAuthState } from './oauthState'

export const SIGN_IN_CALLBACK = '/auth/wechat/callback'

/** Leaves the app for WeChat's own page, which comes back to the given one. Who has gone elsewhere meanwhile stays. */
export async function redirectToWechat(callbackPath: string): Promise<void> {
  const { url } = await WechatAuthApi.getWebAuthUrl(location.origin + callbackPath)
  // The page that asked; its callback lies below it.
  const askedOn = callbackPath === SIGN_IN_CALLBACK ? '/login' : callbackPath.slice(0, callbackPath.lastIndexOf('/'))
  if (normalizeRoutePath(location.pathname) === askedOn) location.assign(keepOAuthState(url))
}

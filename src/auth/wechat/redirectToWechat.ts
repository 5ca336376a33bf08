import { WechatAuthApi } from '@/services/WechatAuthApi'
import { keepOAuthState } from './oauthState'

export const SIGN_IN_CALLBACK = '/auth/wechat/callback'

/** Leaves the app for WeChat's own page, which comes back to the given one. */
export async function redirectToWechat(callbackPath: string): Promise<void> {
  const { url } = await WechatAuthApi.getWebAuthUrl(location.origin + callbackPath)
  location.assign(keepOAuthState(url))
}

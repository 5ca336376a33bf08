import { appLogger } from '@/core/log/appLogger'
import { getWechatPlugin, isMobileUserAgent, isNativeApp, isWechatBrowser } from '@/core/platform/platform'
import { WechatAuthApi } from '@/services/WechatAuthApi'
import type { WechatLoginResult } from '../AccountSession'
import type { AuthContextValue } from '../useAuth'
import { redirectToWechat, SIGN_IN_CALLBACK } from './redirectToWechat'

/**
 * The result of pressing the WeChat button: a sign-in or a QR code to show. It is empty if the user has cancelled, or
 * was sent to WeChat's page.
 */
type WechatStart = { result?: WechatLoginResult; qrAppId?: string }

/** The phone app uses WeChat's SDK, mobile browsers open WeChat's page, and desktop browsers show a QR code. */
export async function startWechatSignIn(wechatLogin: AuthContextValue['wechatLogin']): Promise<WechatStart> {
  const plugin = getWechatPlugin()
  if (plugin) {
    const { code, ...answer } = await plugin.login({ scope: 'snsapi_userinfo' })
    appLogger.info('[LoginPage] WechatSDK.login result', answer)
    if (!code) return {}
    const result = await wechatLogin(code, true, false)
    appLogger.info('[LoginPage] wechatLogin result', { needBindPhone: result.needBindPhone })
    return { result }
  }
  if (!isNativeApp() && !isWechatBrowser() && !isMobileUserAgent()) {
    const { appId } = await WechatAuthApi.getWebAppId()
    if (appId) return { qrAppId: appId }
  }
  await redirectToWechat(SIGN_IN_CALLBACK)
  return {}
}

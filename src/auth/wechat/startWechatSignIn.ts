import { appLogger } from '@/core/log/appLogger'
import { getWechatPlugin, isMobileUserAgent, isNativeApp, isWechatBrowser } from '@/core/platform/platform'
import { WechatAuthApi } from '@/services/WechatAuthApi'
import type { WechatLoginResult } from '../AccountSession'
import type { AuthContextValue } from '../useAuth'
import { redirectToWechat, SIGN_IN_CALLBACK } from './redirectToWechat'

/** What the WeChat button led to: a sign-in, a QR code to show, or nothing here (cancelled, or off to WeChat). */
type WechatStart = { result?: WechatLoginResult; qrAppId?: string }

/** The phone app asks WeChat itself, phones' browsers go to its page, and wide screens show a code to scan. */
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

import { apiClient } from '@/core/http/apiClient'
import { writeOnce } from '@/core/http/writeOnce'
import type { SignInResult } from './AuthApi'

/** The WeChat identity of a user who has no phone number yet. The app sends it back to the server unchanged. */
export type WechatInfo = Record<string, unknown>

type WechatSignIn =
  | (SignInResult & { needBindPhone?: false; wechatInfo?: undefined })
  | { needBindPhone: true; wechatInfo: WechatInfo; token?: undefined; user?: undefined }

const defaultRedirect = (): string => `${window.location.origin}/login`

export const WechatAuthApi = {
  getAuthUrl: (redirectUri = defaultRedirect()) => apiClient.get<{ url: string }>('/wechat/auth', { redirectUri }),
  getWebAuthUrl: (redirectUri = defaultRedirect()) =>
    apiClient.get<{ url: string }>('/wechat/web-auth', { redirectUri }),
  getWebAppId: () => apiClient.get<{ appId: string }>('/wechat/web-app-id'),
  login: (code: string, isMobile = false, isWeb = false) =>
    apiClient.get<WechatSignIn>('/wechat/login', { code, isMobile, isWeb }),
  bindPhone: (body: WechatInfo & { phone: string; code: string; inviteCode?: string }) =>
    writeOnce(
      () => apiClient.post<SignInResult>('/wechat/bind-phone', body),
      undefined,
      '没有等到答复，绑定可能已经完成，请重新用微信登录',
    ),
  loginAndBind: (body: WechatInfo & { username: string; password: string }) =>
    writeOnce(
      () => apiClient.post<SignInResult>('/wechat/login-and-bind', body),
      undefined,
      '没有等到答复，微信授权可能已经用过，请重新用微信登录',
    ),
}

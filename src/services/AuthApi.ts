import { apiClient } from '@/core/http/apiClient'

/** The signed-in person, as the server knows them. */
export interface AccountUser {
  id: string
  username: string
  avatar?: string | null
  joinedDate?: string
  phone?: string | null
  phoneVerified?: boolean
  hasPassword?: boolean
  /** Present when a WeChat account is tied to this one. */
  wechatOpenId?: string | null
  wechatNickname?: string | null
  wechatAvatar?: string | null
  settings?: unknown
  /** "super_admin" for who runs the service. */
  role?: string
  status?: string
}

export interface SignInResult {
  token: string
  user: AccountUser
}

interface PasswordSignIn {
  username: string
  password: string
}

export const AuthApi = {
  logout: () => apiClient.post<unknown>('/auth/logout'),
  register: (body: PasswordSignIn & { avatar?: string; inviteCode?: string }) =>
    apiClient.post<SignInResult>('/auth/register', body),
  login: (body: PasswordSignIn) => apiClient.post<SignInResult>('/auth/login', body),
  smsLogin: (body: { phone: string; code: string; inviteCode?: string }) =>
    apiClient.post<SignInResult>('/auth/sms/login', body),
  getMe: () => apiClient.get<AccountUser>('/auth/me'),
  /** The present token travels in the headers; a new one comes back. */
  refresh: () => apiClient.post<{ token: string }>('/auth/refresh'),

  updateUsername: (body: { username: string }) => apiClient.put<AccountUser>('/auth/username', body),
  updatePassword: (body: { currentPassword: string; newPassword: string }) =>
    apiClient.put<unknown>('/auth/password', body),
  bindWechat: (body: { code: string; isMobile?: boolean; isWeb?: boolean }) =>
    apiClient.post<AccountUser>('/auth/bind-wechat', body),
  unbindWechat: () => apiClient.delete<AccountUser>('/auth/unbind-wechat'),
  bindPhone: (body: { phone: string; code: string }) => apiClient.post<AccountUser>('/auth/bind-phone', body),
  unbindPhone: () => apiClient.delete<AccountUser>('/auth/unbind-phone'),
}

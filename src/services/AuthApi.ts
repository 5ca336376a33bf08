import { apiClient } from '@/core/http/apiClient'
import { isRefusal } from '@/core/http/ApiError'
import { doOnce } from '@/core/http/doOnce'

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

interface PasswordChange {
  currentPassword: string
  newPassword: string
}

const changePassword = (change: PasswordChange) => apiClient.put<unknown>('/auth/password', change)

/** The new password opens the account: the change was made, and only its answer lost. */
const isPasswordNow = (password: string): Promise<boolean> =>
  changePassword({ currentPassword: password, newPassword: password }).then(
    () => true,
    (failure: unknown) => {
      if (isRefusal(failure)) return false
      throw failure
    },
  )

/** A code is used up by the first try: whether that has worked, only the account can say. */
const changeAccount = (write: () => Promise<AccountUser>, isDone: (user: AccountUser) => boolean) =>
  doOnce(write, async () => {
    const user = await AuthApi.getMe()
    return isDone(user) ? user : undefined
  })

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

  updateUsername: (body: { username: string }) =>
    changeAccount(
      () => apiClient.put<AccountUser>('/auth/username', body),
      ({ username }) => username === body.username,
    ),
  updatePassword: (change: PasswordChange) =>
    doOnce(
      () => changePassword(change),
      () => isPasswordNow(change.newPassword),
      '没有等到答复，密码可能已经改好。稍后用新密码登录试试',
    ),
  bindWechat: (body: { code: string; isMobile?: boolean; isWeb?: boolean }) =>
    changeAccount(
      () => apiClient.post<AccountUser>('/auth/bind-wechat', body),
      ({ wechatOpenId }) => !!wechatOpenId,
    ),
  unbindWechat: () =>
    changeAccount(
      () => apiClient.delete<AccountUser>('/auth/unbind-wechat'),
      ({ wechatOpenId }) => !wechatOpenId,
    ),
  bindPhone: (body: { phone: string; code: string }) =>
    changeAccount(
      () => apiClient.post<AccountUser>('/auth/bind-phone', body),
      ({ phone }) => !!phone,
    ),
  unbindPhone: () =>
    changeAccount(
      () => apiClient.delete<AccountUser>('/auth/unbind-phone'),
      ({ phone }) => !phone,
    ),
}

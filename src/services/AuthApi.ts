import { apiClient } from '@/core/http/apiClient'
import { isRefusal } from '@/core/http/ApiError'
import { buildRequestHeaders } from '@/core/http/httpCore'
import { fetchWithTimeout } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { queries } from '@/core/http/writes'

/** The signed-in person, as the server knows them. */
export interface AccountUser {
  id: string
  username: string
  avatar?: string | null
  joinedDate?: string
  phone?: string | null
  phoneVerified?: boolean
  hasPassword?: boolean
  /** Set if a WeChat account is linked to this account. */
  wechatOpenId?: string | null
  wechatNickname?: string | null
  wechatAvatar?: string | null
  settings?: unknown
  /** "super_admin" for administrators of the service. */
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

/**
 * Finds out whether a password change without a response has worked: the server then accepts the new password as the
 * current one.
 */
const isCurrentPassword = (password: string): Promise<boolean> =>
  queries.put('/auth/password', { currentPassword: password, newPassword: password }).then(
    () => true,
    (failure: unknown) => {
      if (isRefusal(failure)) return false
      throw failure
    },
  )

/**
 * Reads the account to find out whether a change without a response has worked. The request itself can't be repeated:
 * SMS and WeChat codes are valid only once.
 */
const readAccountIf = (isDone: (user: AccountUser) => boolean) => async () => {
  const user = await AuthApi.getMe()
  return isDone(user) ? user : undefined
}

export const AuthApi = {
  /**
   * Ends the session of `token`. This isn't always the current token: if the server can't be reached, the request is
   * repeated later, even after the next sign-in. The new session must not end then.
   */
  async logout(token: string | null): Promise<void> {
    const headers = buildRequestHeaders({ token })
    const { ok, status } = await fetchWithTimeout(`${apiClient.baseUrl}/auth/logout`, { method: 'POST', headers })
    if (!ok && status !== 401) throw new Error(`HTTP ${status}`)
  },
  register: (body: PasswordSignIn & { avatar?: string; inviteCode?: string }) =>
    queries.post<SignInResult>('/auth/register', body),
  login: (body: PasswordSignIn) => queries.post<SignInResult>('/auth/login', body),
  smsLogin: (body: { phone: string; code: string; inviteCode?: string }) =>
    queries.post<SignInResult>('/auth/sms/login', body),
  getMe: () => apiClient.get<AccountUser>('/auth/me'),
  /** Exchanges the current token, which is sent in the headers, for a new one. */
  refresh: () => queries.post<{ token: string }>('/auth/refresh'),

  updateUsername: (body: { username: string }) =>
    writeOnce(
      () => apiClient.put<AccountUser>('/auth/username', body),
      readAccountIf(({ username }) => username === body.username),
    ),
  updatePassword: (change: PasswordChange) =>
    writeOnce(
      () => apiClient.put<unknown>('/auth/password', change),
      () => isCurrentPassword(change.newPassword),
      '没有等到答复，密码可能已经改好。稍后用新密码登录试试',
    ),
  bindWechat: (body: { code: string; isMobile?: boolean; isWeb?: boolean }) =>
    writeOnce(
      () => apiClient.post<AccountUser>('/auth/bind-wechat', body),
      readAccountIf(({ wechatOpenId }) => !!wechatOpenId),
    ),
  unbindWechat: () =>
    writeOnce(
      () => apiClient.delete<AccountUser>('/auth/unbind-wechat'),
      readAccountIf(({ wechatOpenId }) => !wechatOpenId),
    ),
  bindPhone: (body: { phone: string; code: string }) =>
    writeOnce(
      () => apiClient.post<AccountUser>('/auth/bind-phone', body),
      readAccountIf(({ phone }) => !!phone),
    ),
  unbindPhone: () =>
    writeOnce(
      () => apiClient.delete<AccountUser>('/auth/unbind-phone'),
      readAccountIf(({ phone }) => !phone),
    ),
}

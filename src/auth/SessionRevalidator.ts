import { apiClient } from '@/core/http/apiClient'
import { classifyError, isNetworkClassError } from '@/core/http/classifyError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { AuthApi, type AccountUser } from '@/services/AuthApi'
import { readAuthSession, updateSessionToken } from './sessionRecord'

const CHECK_TIMEOUT_MS = 8000
const RETRY_DELAYS_MS = [5000, 30_000, 120_000, 600_000]
const FOREGROUND_INTERVAL_MS = 60_000

/** Loads the signed-in account. After a time limit this fails, and a later response is ignored. */
export function fetchAccount(): Promise<AccountUser> {
  let timer: ReturnType<typeof setTimeout>
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`请求超时（${CHECK_TIMEOUT_MS}ms）`)), CHECK_TIMEOUT_MS)
  })
  return Promise.race([askAccount(), timeout]).finally(() => clearTimeout(timer))
}

/**
 * Repeats the request if the account has changed meanwhile: the old response would bring back the old name, or ask
 * again for a phone that was just bound.
 */
async function askAccount(): Promise<AccountUser> {
  const before = readAuthSession()?.user
  const account = await AuthApi.getMe()
  const now = readAuthSession()?.user
  const hasChanged = before?.id === now?.id && JSON.stringify(before) !== JSON.stringify(now)
  return hasChanged ? askAccount() : account
}

interface SessionEvents {
  onConfirmed: (user: AccountUser) => void
  onRenewed: (token: string) => void
  onEnded: (failure: unknown) => void
}

/**
 * Confirms a restored session in the background. Only a clear refusal by the server ends the session. After connection
 * problems, server errors and temporary refusals, the user stays signed in.
 */
export class SessionRevalidator {
  private isDisposed = false
  private isChecking = false
  private isRenewing = false
  private retryIndex = 0
  private retryTimer: ReturnType<typeof setTimeout> | undefined
  private foregroundCheckAt = -Infinity
  private readonly stopNetworkEvents: () => void

  constructor(
    private readonly userId: string,
    private readonly events: SessionEvents,
  ) {
    this.stopNetworkEvents = networkService.addListener(({ connected }) => {
      if (connected) this.retryNow('network-restored')
    })
    document.addEventListener('visibilitychange', this.handleVisibility)
  }

  /** Starts the first check, after the restored session has been rendered. */
  start(): void {
    this.retryTimer = setTimeout(() => void this.revalidate('boot'))
  }

  dispose(): void {
    this.isDisposed = true
    clearTimeout(this.retryTimer)
    this.stopNetworkEvents()
    document.removeEventListener('visibilitychange', this.handleVisibility)
  }

  async renewToken(): Promise<void> {
    if (this.isRenewing) return
    this.isRenewing = true
    const askedWith = this.storedToken()
    try {
      const { token } = await AuthApi.refresh()
      // If another tab has renewed the token meanwhile, all tabs use that one, and this response is ignored.
      if (!token || !this.isCurrent() || this.storedToken() !== askedWith) return
      updateSessionToken(token)
      apiClient.setToken(token)
      this.events.onRenewed(token)
    } catch (failure) {
      appLogger.warn('[Auth] 登录凭证续期失败（不影响本次登录）', { error: failureText(failure) })
    } finally {
      this.isRenewing = false
    }
  }

  private async revalidate(reason: string): Promise<void> {
    if (this.isDisposed || this.isChecking) return
    this.isChecking = true
    const askedWith = this.storedToken()
    try {
      const user = await fetchAccount()
      if (!this.isCurrent()) return
      if (!user?.id) {
        appLogger.warn('[Auth] 后台校验返回空用户，按响应异常处理')
        this.scheduleRetry()
        return
      }
      this.retryIndex = 0
      this.events.onConfirmed(user)
      void this.renewToken()
    } catch (failure) {
      if (!this.isCurrent()) return
      if (this.storedToken() === askedWith) this.handleFailure(failure, reason)
      // The refused token has been replaced meanwhile, so the refusal says nothing about the new one.
      else this.scheduleRetry()
    } finally {
      this.isChecking = false
    }
  }

  private handleFailure(failure: unknown, reason: string): void {
    const kind = classifyError(failure, this.storedToken())
    if (kind === 'expired' || kind === 'revoked') {
      appLogger.warn('[Auth] 会话被服务端确认失效', { kind, reason })
      this.events.onEnded(failure)
    } else if (kind === 'transient-auth' || isNetworkClassError(failure)) {
      appLogger.debug('[Auth] 后台校验暂不可用，保持本地会话', { kind, reason })
      this.scheduleRetry()
    } else {
      appLogger.warn('[Auth] 后台校验失败（保持会话）', { kind, reason })
    }
  }

  private scheduleRetry(): void {
    const delay = RETRY_DELAYS_MS[this.retryIndex]
    if (delay === undefined) return
    this.retryIndex += 1
    clearTimeout(this.retryTimer)
    this.retryTimer = setTimeout(() => void this.revalidate('retry'), delay)
  }

  private retryNow(reason: string): void {
    this.retryIndex = 0
    void this.revalidate(reason)
  }

  private readonly handleVisibility = (): void => {
    if (document.visibilityState !== 'visible' || Date.now() - this.foregroundCheckAt < FOREGROUND_INTERVAL_MS) return
    this.foregroundCheckAt = Date.now()
    this.retryNow('foreground')
  }

  /** False if another tab has signed in a different user. */
  private isCurrent(): boolean {
    return !this.isDisposed && readAuthSession()?.user.id === this.userId
  }

  private storedToken(): string | undefined {
    return readAuthSession()?.token
  }
}

import { createStore } from 'zustand/vanilla'
import { apiClient } from '@/core/http/apiClient'
import { classifyError, isAccountGone } from '@/core/http/classifyError'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { clearAtSessionEnd, waitForSessionCleanup } from '@/core/session/sessionEnd'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { AuthApi, type AccountUser, type SignInResult } from '@/services/AuthApi'
import { WechatAuthApi, type WechatInfo } from '@/services/WechatAuthApi'
import { clearPendingInviteCode } from './inviteCode'
import { keepLastUsername, renewLastUsername } from './lastUsername'
import {
  clearAuthSession,
  hasEverLoggedIn,
  hasPhoneField,
  markEverLoggedIn,
  noteSignOut,
  readAuthSession,
  saveAuthSession,
  updateSessionUser,
  type AuthSessionRecord,
} from './sessionRecord'
import { fetchAccount, SessionRevalidator } from './SessionRevalidator'
import { classifySessionStatus, opensSession, type SessionStatus } from './sessionStatus'

export interface SessionState {
  user: AccountUser | null
  token: string | null
  /** True until start-up has found out who is signed in. */
  isLoading: boolean
  sessionStatus: SessionStatus
  hasLocalSession: boolean
  /** False if the server's response had no phone field. An empty phone then doesn't mean that the account has none. */
  phoneKnown: boolean
  /** The session has expired, and the user has chosen to continue reading offline. */
  isOfflineByChoice: boolean
}

export interface WechatLoginResult {
  /**
   * True if the WeChat user has no account with a phone number yet. `wechatInfo` is then passed to the page that asks
   * for the number.
   */
  needBindPhone: boolean
  wechatInfo?: WechatInfo
}

type WechatAnswer = Partial<SignInResult & WechatLoginResult>

/** Manages who is signed in on this device, from the first render to the sign-out. */
export class AccountSession {
  readonly store = createStore<SessionState>(readStoredState)
  private revalidator: SessionRevalidator | undefined
  /** True once a user has been signed in on this page. Requests of that user may still be running. */
  private hadUser = false
  /** The page is being reloaded for a new session. Running uploads must not ask the user whether to leave the page. */
  private isReloadingForNewSession = false

  constructor() {
    const { user } = this.store.getState()
    if (user) this.set({ user })
  }

  // Start

  /** Restores the stored session, and follows changes by other tabs. Returns a function that stops this. */
  start(): () => void {
    const record = readAuthSession()
    const token = keyValueStore.read('token')
    let isStopped = false
    if (record) this.restore(record)
    else if (token) void this.restoreFromToken(token, () => isStopped)
    else this.set({ sessionStatus: signedOutStatus(), isLoading: false })
    window.addEventListener('storage', this.handleStorage)
    window.addEventListener('pageshow', this.handleReturn)
    // `handleLeaving` has to run before the `beforeunload` listeners of uploads, so it is registered before any upload
    // starts. Chromium calls these listeners in the order of registration and ignores `capture`.
    window.addEventListener('beforeunload', this.handleLeaving, true)
    return () => {
      isStopped = true
      this.holdOffline(false)
      this.disposeRevalidator()
      window.removeEventListener('storage', this.handleStorage)
      window.removeEventListener('pageshow', this.handleReturn)
      window.removeEventListener('beforeunload', this.handleLeaving, true)
    }
  }

  private restore(record: AuthSessionRecord): void {
    markEverLoggedIn()
    const { token, user, phoneKnown } = record
    const sessionStatus = classifySessionStatus(record, { everLoggedIn: true })
    this.set({ user, sessionStatus, phoneKnown, hasLocalSession: true, isLoading: false })
    if (sessionStatus === 'expired-needs-login') {
      appLogger.warn('[Auth] 本地会话已过期，等待用户选择重新登录或进入离线模式')
      return
    }
    apiClient.setToken(token)
    this.set({ token })
    this.watch(user.id).start()
  }

  /** There is a token but no stored user, so the server has to tell who the user is. */
  private async restoreFromToken(token: string, isStopped: () => boolean): Promise<void> {
    apiClient.setToken(token)
    this.set({ token })
    // If the user has signed in while the request was running, its result is ignored.
    const isOvertaken = () => isStopped() || this.store.getState().user !== null
    try {
      const user = await fetchAccount()
      if (!user?.id) throw new Error('响应缺少用户信息')
      if (isOvertaken()) return
      const hasLocalSession = this.take({ token, user })
      if (hasLocalSession) void this.watch(user.id).renewToken()
    } catch (failure) {
      if (isOvertaken()) return
      if (isAccountGone(failure)) return this.clearSession('logout')
      if (['expired', 'revoked'].includes(classifyError(failure, token))) clearAuthSession()
      this.set({ sessionStatus: signedOutStatus() })
    } finally {
      if (!isStopped()) this.set({ isLoading: false })
    }
  }

  private watch(userId: string): SessionRevalidator {
    this.disposeRevalidator()
    this.revalidator = new SessionRevalidator(userId, {
      onConfirmed: (user) => {
        const phoneKnown = updateSessionUser(user)?.phoneKnown ?? hasPhoneField(user)
        this.set({ user, phoneKnown, sessionStatus: 'online-authed' })
      },
      onRenewed: (renewed) => this.set({ token: renewed }),
      onEnded: (failure) => this.clearSession(isAccountGone(failure) ? 'logout' : 'expired'),
    })
    return this.revalidator
  }

  private disposeRevalidator(): void {
    this.revalidator?.dispose()
    this.revalidator = undefined
  }

  private readonly handleStorage = ({ key }: StorageEvent): void => {
    if (key === null || key === 'auth_session') this.followOtherTabs()
  }

  /**
   * A page that returns from the browser's back/forward cache has missed all storage events, so it reads the stored
   * session again.
   */
  private readonly handleReturn = ({ persisted }: PageTransitionEvent): void => {
    if (persisted) this.followOtherTabs()
  }

  /**
   * During a reload for a new session, keeps uploads of the last session from asking whether to leave the page. If the
   * user chose to stay, these uploads would continue.
   */
  private readonly handleLeaving = (event: BeforeUnloadEvent): void => {
    if (this.isReloadingForNewSession) event.stopImmediatePropagation()
  }

  /**
   * All tabs share one stored session. If another tab has changed the user, this tab would show and send the wrong
   * data, so it reloads. A new token, name or phone number is applied without a reload.
   */
  private followOtherTabs(): void {
    const record = readAuthSession()
    const { user, token, sessionStatus, isOfflineByChoice } = this.store.getState()
    // The request that start-up is waiting for will decide who is signed in.
    if (sessionStatus === 'booting') return
    const isSignedIn = sessionStatus === 'online-authed' || sessionStatus === 'offline-authed'
    const isOtherUser = isSignedIn && user?.id !== record?.user.id
    const isNowOpen = (!isSignedIn || isOfflineByChoice) && record !== null && opensSession(record)
    if (isOtherUser || isNowOpen) {
      // After a change of user, running uploads of the last user must not ask whether to leave the page.
      this.isReloadingForNewSession = user?.id !== record?.user.id
      void waitForSessionCleanup().then(() => location.reload())
      return
    }
    if (!isSignedIn || !record || isOfflineByChoice) return
    if (record.token !== token) {
      apiClient.setToken(record.token)
      this.set({ token: record.token })
    }
    const { phoneKnown } = record
    const known = { ...user!, ...record.user }
    if (JSON.stringify(known) !== JSON.stringify(user)) this.set({ user: known, phoneKnown })
  }

  // Signing in

  // `completeSignIn` may reload the page, so everything else has to be done before it.

  readonly login = async (username: string, password: string): Promise<void> => {
    const answer = await AuthApi.login({ username, password })
    keepLastUsername(username)
    await this.completeSignIn(answer)
  }

  readonly smsLogin = async (phone: string, code: string, inviteCode?: string): Promise<void> => {
    await this.completeSignIn(await AuthApi.smsLogin({ phone, code, inviteCode }))
  }

  /** The authorization code gives access to the account, so it is never logged. */
  readonly wechatLogin = async (code: string, isMobile = false, isWeb = false): Promise<WechatLoginResult> => {
    appLogger.info('[Auth] wechatLogin called', { isMobile, isWeb })
    const answer: WechatAnswer = await WechatAuthApi.login(code, isMobile, isWeb)
    appLogger.info('[Auth] wechatLogin response', { needBindPhone: answer.needBindPhone })
    if (answer.needBindPhone) {
      appLogger.info('[Auth] needBindPhone is true, returning wechatInfo')
      return { needBindPhone: true, wechatInfo: answer.wechatInfo }
    }
    const { token, user } = answer
    if (token && user) {
      appLogger.info('[Auth] Login success, setting token')
      await this.completeSignIn({ token, user })
    }
    appLogger.info('[Auth] Returning needBindPhone: false')
    return { needBindPhone: false }
  }

  readonly wechatBindPhone = async (
    phone: string,
    code: string,
    wechatInfo: WechatInfo,
    inviteCode?: string,
  ): Promise<void> => {
    await this.completeSignIn(await WechatAuthApi.bindPhone({ ...wechatInfo, phone, code, inviteCode }))
  }

  readonly wechatLoginAndBind = async (username: string, password: string, wechatInfo: WechatInfo): Promise<void> =>
    this.completeSignIn(await WechatAuthApi.loginAndBind({ ...wechatInfo, username, password }))

  private async completeSignIn(answer: SignInResult): Promise<void> {
    // The invitation code is deleted even if the user already had an account. Otherwise the next person who signs up on
    // this device would use it.
    clearPendingInviteCode()
    await waitForSessionCleanup()
    this.disposeRevalidator()
    if (this.hadUser && this.reloadForNewSession(answer)) return new Promise(() => {})
    this.take(answer)
  }

  /**
   * Reloads the page for the new session. Otherwise requests that are still running for the last user could be sent
   * with the new token, and change the new account. Returns false if the session can't be stored, because the reloaded
   * page wouldn't find it.
   */
  private reloadForNewSession({ token, user }: SignInResult): boolean {
    networkStatusMonitor.holdOffline(true)
    if (!saveAuthSession(token, user)) {
      networkStatusMonitor.holdOffline(false)
      return false
    }
    markEverLoggedIn()
    this.isReloadingForNewSession = true
    location.replace(pathAfterReload(location))
    return true
  }

  /** Makes this the session of the device. Returns whether it is stored, and will be there at the next start. */
  private take({ token, user }: SignInResult): boolean {
    const hasLocalSession = saveAuthSession(token, user) !== null
    markEverLoggedIn()
    apiClient.setToken(token)
    this.set({ token, user, hasLocalSession, phoneKnown: hasPhoneField(user), sessionStatus: 'online-authed' })
    return hasLocalSession
  }

  /** The user is also stored, so that the next start shows the change even if the server can't be reached. */
  readonly setUser = (user: AccountUser): void => {
    // A response that arrives after the sign-out must not sign the user in again.
    if (user.id !== this.store.getState().user?.id) return
    const phoneKnown = updateSessionUser(user)?.phoneKnown ?? hasPhoneField(user)
    this.set({ user, phoneKnown })
  }

  // Leaving

  readonly logout = (): void => {
    const token = apiClient.getToken()
    // Repeated until the server answers. Its response also makes the browser delete cached copies of the user's
    // records.
    retryUntilSuccess(() =>
      AuthApi.logout(token).catch((failure: unknown) => {
        appLogger.warn('[Auth] 服务端登出失败', { error: failureText(failure) })
        throw failure
      }),
    )
    this.clearSession('logout')
  }

  /** "logout" deletes all of the user's data from the device. "expired" keeps records and drafts. */
  readonly clearSession = (reason: 'expired' | 'logout' = 'expired'): void => {
    if (reason === 'logout') {
      clearAtSessionEnd('drafts')
      noteSignOut()
    }
    this.holdOffline(false)
    clearAtSessionEnd('vault')
    clearAtSessionEnd('theme')
    clearAtSessionEnd('traces')
    apiClient.setToken(null)
    clearAuthSession()
    this.set({
      user: null,
      token: null,
      hasLocalSession: false,
      phoneKnown: true,
      isOfflineByChoice: false,
      sessionStatus: reason === 'logout' ? 'first-run' : 'expired-needs-login',
    })
    this.disposeRevalidator()
  }

  /**
   * Lets the user read what is on the device while the session can't be confirmed. The server would refuse the token,
   * and this would end the session, so `apiClient` sends nothing even if there is a connection.
   */
  readonly enterOfflineMode = (): void => {
    const record = readAuthSession()
    if (!record) return this.set({ sessionStatus: 'first-run' })
    const { user, token, phoneKnown } = record
    this.holdOffline(true)
    this.set({
      user,
      token,
      phoneKnown,
      hasLocalSession: true,
      sessionStatus: 'offline-authed',
      isOfflineByChoice: true,
    })
  }

  /** Returns to the login page, which still offers the offline mode. */
  readonly leaveOfflineMode = (): void => {
    this.holdOffline(false)
    this.set({ sessionStatus: 'expired-needs-login', isOfflineByChoice: false })
  }

  private holdOffline(isHeld: boolean): void {
    networkStatusMonitor.holdOffline(isHeld)
    networkService.holdOffline(isHeld)
  }

  private set(change: Partial<SessionState>): void {
    // Must be done before anything is rendered for this user: the data on the device is found by this id.
    if (change.user) {
      this.hadUser = true
      keyValueStore.write('userId', change.user.id)
      renewLastUsername(this.store.getState().user, change.user)
    }
    this.store.setState(change)
  }
}

/** WeChat codes and invitations work only once, so only `next` is kept from the URL. */
function pathAfterReload({ search }: Location): string {
  const next = new URLSearchParams(search).get('next')
  return next ? `/login?next=${encodeURIComponent(next)}` : '/'
}

const signedOutStatus = (): SessionStatus => classifySessionStatus(null, { everLoggedIn: hasEverLoggedIn() })

/** The state for the first render, from what is stored on the device. `start` continues from there. */
function readStoredState(): SessionState {
  const record = readAuthSession()
  const token = keyValueStore.read('token')
  if (!record)
    return {
      user: null,
      token,
      isLoading: token !== null,
      sessionStatus: token === null ? signedOutStatus() : 'booting',
      hasLocalSession: false,
      phoneKnown: true,
      isOfflineByChoice: false,
    }
  const { user, phoneKnown } = record
  const sessionStatus = classifySessionStatus(record, { everLoggedIn: true })
  const isExpired = sessionStatus === 'expired-needs-login'
  return {
    user,
    token: isExpired ? token : record.token,
    isLoading: false,
    sessionStatus,
    hasLocalSession: true,
    phoneKnown,
    isOfflineByChoice: false,
  }
}

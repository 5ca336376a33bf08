import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { forgetRefusedInvite, getPendingInviteCode, setPendingInviteCode } from '@/auth/inviteCode'
import { ApiError, isRefusal } from '@/core/http/ApiError'
import { isTransportFailure } from '@/core/http/transportFailure'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { isNativeApp } from '@/core/platform/platform'
import { messageOf } from '@/core/text/messageOf'
import { readAccountName } from '@/core/text/phone'
import type { WechatLoginResult } from '../AccountSession'
import { useAuth } from '../useAuth'
import { handOffToBinding } from '../wechat/bindingHandOff'
import { REFUSED, takeOAuthState } from '../wechat/oauthState'
import { readReturnedError } from '../wechat/returnedError'
import { startWechatSignIn } from '../wechat/startWechatSignIn'
import { safeNextPath } from './safeNextPath'

const NO_LINK = '网络连接失败，请检查网络后重试'
const NO_SERVER = '服务器暂时不可用，请稍后重试'
const WECHAT_FAILED = '微信登录失败，请重试'

/**
 * All ways to sign in from the login page. Each requires the user's consent, and then opens the page that the user
 * wanted.
 */
export function useLogin() {
  const { login, smsLogin, wechatLogin, isAuthenticated, sessionStatus } = useAuth()
  const search = useSearch()
  const query = new URLSearchParams(search)
  const [error, setError] = useState(() => readReturnedError(search))
  const [isLoading, setIsLoading] = useState(query.has('code'))
  const [isRedirecting, setIsRedirecting] = useState(false)
  const [hasConsent, setHasConsent] = useState(false)
  /** The sign-in that is waiting for the consent. */
  const [pending, setPending] = useState<{ run: () => void } | null>(null)
  const [qrAppId, setQrAppId] = useState('')

  const hasLeft = useRef(false)
  const leave = (bindingRoute: string | null = null) => {
    if (hasLeft.current) return
    hasLeft.current = true
    setIsRedirecting(true)
    if (bindingRoute) appRouter.push(bindingRoute)
    else appRouter.replace(safeNextPath(query.get('next')))
  }
  const finishWechat = (result: WechatLoginResult) => leave(handOffToBinding(result))

  const isSignedIn = isAuthenticated && sessionStatus !== 'booting'
  const leaveSignedIn = useEffectEvent(() => leave())
  useEffect(() => {
    if (isSignedIn) leaveSignedIn()
  }, [isSignedIn])

  const invite = query.get('invite')
  useEffect(() => {
    // After the sign-in, the invitation code has been used, and must not be stored again.
    if (invite && !isSignedIn) setPendingInviteCode(invite)
  }, [invite, isSignedIn])

  // WeChat may return to this page with a code. The code works only once, so it must not be sent again.
  const handledSearch = useRef('')
  const takeWechatCode = useEffectEvent(() => {
    const code = query.get('code')
    if (!code || handledSearch.current === search) return
    handledSearch.current = search
    const answer = takeOAuthState(query.get('state'))
      ? wechatLogin(code, isNativeApp(), !isNativeApp()).then(finishWechat, () => setError(WECHAT_FAILED))
      : Promise.resolve().then(() => setError(REFUSED))
    void answer.finally(() => setIsLoading(false))
  })
  useEffect(() => takeWechatCode(), [search])

  /** The last code from a text message for which the server's response got lost. The server may have accepted it. */
  const unanswered = useRef('')
  const describeCodeFailure = (failure: unknown, code: string): string => {
    if (failure instanceof ApiError && failure.code === 'OFFLINE') return NO_LINK
    if (isRefusal(failure)) return code === unanswered.current ? '验证码已经用过，请重新获取' : '验证码错误，请重试'
    unanswered.current = code
    return isTransportFailure(failure) ? NO_LINK : NO_SERVER
  }

  const withConsent = (run: () => void) => (hasConsent ? run() : setPending({ run }))

  const signIn = (attempt: () => Promise<void>, describe: (failure: unknown) => string) =>
    withConsent(async () => {
      setError('')
      setIsLoading(true)
      try {
        await attempt()
        leave()
      } catch (failure) {
        setError(describe(failure))
        setIsLoading(false)
      }
    })

  return {
    error,
    setError,
    isLoading,
    isRedirecting,
    hasConsent,
    setHasConsent,
    qrAppId,
    closeQrCode: () => setQrAppId(''),
    isAsking: pending !== null,
    cancel: () => setPending(null),
    agree: () => {
      setHasConsent(true)
      setPending(null)
      pending?.run()
    },

    signInWithSms: (phone: string, code: string) =>
      signIn(
        () => smsLogin(phone, code, getPendingInviteCode() ?? undefined),
        (failure) => forgetRefusedInvite(failure) ?? describeCodeFailure(failure, code),
      ),

    signInWithPassword: (username: string, password: string) =>
      signIn(() => login(readAccountName(username), password), describePasswordFailure),

    signInWithWechat: () =>
      withConsent(async () => {
        setError('')
        try {
          const { result, qrAppId: appId } = await startWechatSignIn(wechatLogin)
          if (result) finishWechat(result)
          if (appId) setQrAppId(appId)
        } catch (failure) {
          appLogger.error('[LoginPage] Wechat login error', { error: failureText(failure) })
          setError(messageOf(failure, WECHAT_FAILED))
        }
      }),
  }
}

function describePasswordFailure(failure: unknown): string {
  const message = messageOf(failure, '')
  if (message.includes('用户名或密码错误')) return '用户名或密码错误'
  if (isTransportFailure(failure) || message.includes('网络')) return NO_LINK
  if (message.includes('服务器')) return NO_SERVER
  return message || '登录失败，请重试'
}

/*
 * Completes a WeChat sign-in with the code from the URL; the shared hook checks the response and
 * handles failures.
 */
import { appRouter } from '@/core/navigation/appRouter'
import { SignInProgress } from '../form/SignInFrame'
import { useAuth } from '../useAuth'
import { handOffToBinding } from './bindingHandOff'
import { useOAuthCallback } from './useOAuthCallback'

/** WeChat returns here after the user has agreed to sign in. */
export function WechatCallbackPage() {
  const { wechatLogin } = useAuth()
  useOAuthCallback({
    name: 'WechatCallback',
    errorPage: '/login',
    // A complete sign-in yields null and leads to `/`; a missing phone leads to the binding page.
    complete: async (code) => appRouter.replace(handOffToBinding(await wechatLogin(code, false, true)) ?? '/'),
    failure: { log: 'Login error', text: '微信登录失败，请重试' },
  })
  return <SignInProgress text="正在登录..." />
}

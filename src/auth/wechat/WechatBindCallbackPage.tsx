import { appRouter } from '@/core/navigation/appRouter'
import { AuthApi } from '@/services/AuthApi'
import { SignInProgress } from '../form/SignInFrame'
import { useAuth } from '../useAuth'
import { useOAuthCallback } from './useOAuthCallback'

const SECURITY_PAGE = '/profile/security'

/** WeChat returns here after a signed-in user has agreed to bind it to the account. */
export function WechatBindCallbackPage() {
  const { setUser } = useAuth()
  useOAuthCallback({
    name: 'WechatBindCallback',
    errorPage: SECURITY_PAGE,
    complete: async (code) => {
      setUser(await AuthApi.bindWechat({ code, isWeb: true }))
      appRouter.replace(SECURITY_PAGE)
    },
    failure: { log: 'Bind error', text: '绑定失败，请重试' },
  })
  return <SignInProgress text="正在绑定微信..." />
}

import { appRouter } from '@/core/navigation/appRouter'
import type { WechatInfo } from '@/services/WechatAuthApi'
import { Button } from '@/ui/form/Button'
import { WechatIcon } from '@/ui/icons/WechatIcon'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { PasswordFields } from '../form/PasswordFields'
import { SignInFrame, SignInProgress } from '../form/SignInFrame'
import { SmsFields } from '../form/SmsFields'
import { useAuth } from '../useAuth'
import { BindPhoneHeader } from './BindPhoneHeader'
import { useBindPhone } from './useBindPhone'

interface BindPhoneCardProps {
  /** True if the user is signed in to an account without a phone. False if the user comes from a WeChat sign-in. */
  isDirect: boolean
  /** The WeChat profile in the URL. */
  wechatInfo: WechatInfo | null
  /** True if this app has created the URL. Otherwise it may be a link from somebody else. */
  isTrusted: boolean
}

export function BindPhoneCard({ isDirect, wechatInfo, isTrusted }: BindPhoneCardProps) {
  const binding = useBindPhone({ isDirect, wechatInfo: isTrusted ? wechatInfo : null })
  const isLoggingIn = binding.mode === 'loginAndBind'
  useFocusAfterSaving(binding.isLoading)

  if (binding.isDone) return <SignInProgress text="绑定成功，正在跳转..." />
  return (
    <SignInFrame>
      <BindPhoneHeader isDirect={isDirect} wechatInfo={wechatInfo} />
      <div inert={binding.isLoading} className="contents">
        {isLoggingIn ? (
          <>
            <p className="text-sm text-muted-foreground">此手机号已注册，请登录以绑定微信</p>
            <PasswordFields {...binding.passwordFields} />
          </>
        ) : (
          <SmsFields {...binding.smsFields} />
        )}
      </div>
      <Button busy={binding.isLoading} className="h-12 w-full" onClick={binding.submit}>
        {binding.isLoading ? '处理中...' : isLoggingIn ? '登录并绑定' : '完成绑定'}
      </Button>
      {!isDirect && (
        <Button variant="link" onClick={() => binding.setMode(isLoggingIn ? 'bindPhone' : 'loginAndBind')}>
          {isLoggingIn ? '换一个手机号' : '已有账号？登录并绑定'}
        </Button>
      )}
      <BindPhoneFooter isDirect={isDirect} />
    </SignInFrame>
  )
}

/** The ways back to the login page. A signed-in user is signed out first. */
function BindPhoneFooter({ isDirect }: { isDirect: boolean }) {
  const { logout } = useAuth()
  const leave = () => {
    if (isDirect) logout()
    appRouter.push('/login')
  }
  return (
    <div className="grid gap-2 border-t border-border pt-5">
      {isDirect && (
        <Button variant="secondary" onClick={leave}>
          <WechatIcon />
          微信登录
        </Button>
      )}
      <Button variant="ghost" className="font-normal text-muted-foreground" onClick={leave}>
        返回登录
      </Button>
    </div>
  )
}

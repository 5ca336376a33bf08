import { ArrowLeft } from 'lucide-react'
import { useEffect } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { Spinner } from '@/ui/page/Spinner'
import { SignInFrame } from '../form/SignInFrame'
import { useAuth } from '../useAuth'
import { isOwnHandOff, parseWechatInfo } from '../wechat/bindingHandOff'
import { BindPhoneCard } from './BindPhoneCard'

/** Binds a phone number to the account, after a first sign-in with WeChat or if the account has none. */
export function BindPhonePage() {
  const { online } = usePageActivity()
  const { user, isAuthenticated, phoneKnown } = useAuth()
  // The router's own query parser isn't used: it decodes twice, which breaks a nickname with a percent sign.
  const profile = new URLSearchParams(useSearch()).get('wechatInfo')
  const isComplete = online && !profile && isAuthenticated && Boolean(user?.phone)

  useEffect(() => {
    if (isComplete) appRouter.replace('/')
  }, [isComplete])

  return (
    <>
      {!online && <OfflineBinding />}
      {/* Hidden but not removed while offline. Otherwise a lost connection would delete what the user entered. */}
      <div className={online ? 'contents' : 'hidden'}>
        {profile ? (
          <BindPhoneCard isDirect={false} wechatInfo={parseWechatInfo(profile)} isTrusted={isOwnHandOff(profile)} />
        ) : !isAuthenticated ? (
          <SessionLost />
        ) : phoneKnown && !user?.phone ? (
          <BindPhoneCard isDirect wechatInfo={null} isTrusted={false} />
        ) : (
          <div className="grid min-h-dvh place-items-center">
            <Spinner className="size-6" />
          </div>
        )}
      </div>
    </>
  )
}

const OfflineBinding = () => (
  <div className="flex min-h-dvh flex-col">
    <header className="relative pt-safe-top">
      <div className="flex h-header items-center px-1.5">
        <HeaderIconButton ariaLabel="返回" onClick={() => navigateBack(appRouter)}>
          <ArrowLeft />
        </HeaderIconButton>
        <h1 className="flex-1 pr-9 text-center text-lg font-semibold">绑定手机号</h1>
      </div>
    </header>
    <div className="grid flex-1 place-items-center">
      <NeedsNetworkNotice feature="手机号绑定" description="绑定手机号需要联网；联网后再进入即可完成绑定。" />
    </div>
  </div>
)

const SessionLost = () => (
  <SignInFrame>
    <div className="grid justify-items-center gap-4 py-10 text-center text-sm">
      <p>登录状态已失效，请重新登录</p>
      <Button onClick={() => appRouter.replace('/login')}>返回登录</Button>
    </div>
  </SignInFrame>
)

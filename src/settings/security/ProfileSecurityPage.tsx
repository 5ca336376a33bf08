import { useEffect, useEffectEvent, useState } from 'react'
import { PRIVACY_POLICY_URL, USER_AGREEMENT_URL } from '@/auth/login/legalPages'
import { fetchAccount } from '@/auth/SessionRevalidator'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { Skeleton } from '@/ui/page/Skeleton'
import { SettingsFrame } from '../SettingsFrame'
import { PasswordSection } from './PasswordSection'
import { PhoneSection } from './PhoneSection'
import { countUnsent, describeUnsent, sendUnsent, type Unsent } from './unsentEntries'
import { WechatSection } from './WechatSection'

const DANGEROUS = 'w-full text-destructive'

/**
 * The sections for password, phone number and WeChat. They appear once the account is loaded from the server, because
 * the copy on the device doesn't say whether the account has a password.
 */
function SignInMethods() {
  const { user, setUser } = useAuth()
  const { isBusy, run } = useBusy()
  const [hasAnswered, setHasAnswered] = useState(false)
  const isKnown = hasAnswered || user?.hasPassword !== undefined
  const load = () =>
    run(async () => {
      setUser(await fetchAccount())
      setHasAnswered(true)
    })
  const loadAtOnce = useEffectEvent(load)
  useEffect(() => {
    if (!isKnown) void loadAtOnce()
  }, [isKnown])
  if (isKnown)
    return (
      <>
        <PasswordSection />
        <PhoneSection />
        <WechatSection />
      </>
    )
  if (!isBusy) return <ContentUnavailable failed="账号信息加载失败" onRetry={() => void load()} />
  return (
    <div role="status" aria-label="加载中...">
      <Skeleton className="h-72 rounded-card" />
    </div>
  )
}

/** Manages the ways to sign in, and signs the user out. */
export function ProfileSecurityPage() {
  const { logout } = useAuth()
  /** The data that signing out would lose. Set while the user is asked to confirm. */
  const [unsent, setUnsent] = useState<Unsent>()
  const { isBusy, run } = useBusy()
  useEffect(() => {
    // New browsers return a promise here. If the effect returned it, React would call it as a function and fail.
    document.getElementById(window.location.hash.slice(1))?.scrollIntoView()
  }, [])
  // The code that counts unsent data is loaded when it is first used, which would fail offline. So it is used once when
  // the page opens.
  useEffect(() => void countUnsent(), [])
  const askToLeave = () => run(async () => setUnsent(await sendUnsent()))
  const leave = () => {
    logout()
    appRouter.push('/login')
  }
  return (
    <SettingsFrame title="账号安全">
      <SignInMethods />
      <ListGroup heading="协议">
        <ListRow title="隐私政策" onClick={() => openExternalUrl(PRIVACY_POLICY_URL)} />
        <ListRow title="用户协议" onClick={() => openExternalUrl(USER_AGREEMENT_URL)} />
      </ListGroup>
      <Card className="grid gap-3">
        <p className="text-muted-foreground">注销后所有数据将被永久删除且不可恢复。</p>
        <Button variant="outline" className={DANGEROUS} onClick={() => appRouter.push('/profile/deletion')}>
          注销账号
        </Button>
      </Card>
      <Card data-keep-clear="edge">
        <Button variant="outline" className={DANGEROUS} busy={isBusy} onClick={() => void askToLeave()}>
          退出登录
        </Button>
      </Card>
      <ConfirmDialog
        open={unsent !== undefined}
        onOpenChange={() => setUnsent(undefined)}
        title="退出登录"
        text={`确定要退出当前账号吗？${unsent ? describeUnsent(unsent) : ''}`}
        confirm="确定退出"
        isDangerous
        onConfirm={leave}
      />
    </SettingsFrame>
  )
}

import { useEffect, useState } from 'react'
import { PRIVACY_POLICY_URL, USER_AGREEMENT_URL } from '@/auth/login/legalPages'
import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { Card } from '@/ui/page/Card'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { SettingsFrame } from '../SettingsFrame'
import { PasswordSection } from './PasswordSection'
import { PhoneSection } from './PhoneSection'
import { sendUnsent } from './unsentEntries'
import { WechatSection } from './WechatSection'

const DANGEROUS = 'w-full text-destructive'

/** Every way into the account, and the way out. */
export function ProfileSecurityPage() {
  const { logout } = useAuth()
  /** How many entries would be lost; nothing while nobody wants to leave. */
  const [unsent, setUnsent] = useState<number>()
  const { isBusy, run } = useBusy()
  useEffect(() => document.getElementById(window.location.hash.slice(1))?.scrollIntoView(), [])
  const askToLeave = () => run(async () => setUnsent(await sendUnsent()))
  const leave = () => {
    logout()
    appRouter.push('/login')
  }
  return (
    <SettingsFrame title="账号安全">
      <PasswordSection />
      <PhoneSection />
      <WechatSection />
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
      <Card>
        <Button variant="outline" className={DANGEROUS} busy={isBusy} onClick={() => void askToLeave()}>
          退出登录
        </Button>
      </Card>
      <ConfirmDialog
        open={unsent !== undefined}
        onOpenChange={() => setUnsent(undefined)}
        title="退出登录"
        text={`确定要退出当前账号吗？${unsent ? `还有\u00a0${unsent}\u00a0条内容没能保存到云端，退出后会丢失。` : ''}`}
        confirm="确定退出"
        isDangerous
        onConfirm={leave}
      />
    </SettingsFrame>
  )
}

/*
 * Renders the private space while it is locked: the page headers, a notice when the device is
 * offline, and one of four contents. The choice depends on the session passed in by the parent and
 * on whether the browser offers encryption. This code doesn't unlock anything itself; it passes
 * the status on to VaultUnlockScreen and offers the session's retry when loading has failed.
 */
import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { VelmorinePrivacy } from '@/ui/icons/brandIcons'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { StateNotice } from '@/ui/page/EmptyState'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { VaultUnlockScreen } from '../unlock/VaultUnlockScreen'
import type { PrivateSpaceSession } from './usePrivateSpaceSession'

export function PrivateSpaceLockedShell({ session }: { session: PrivateSpaceSession }) {
  // Used twice: for the notice above the content and for the advice under a loading error.
  const isOnline = useOnlineStatus()
  const goBack = () => navigateBack(appRouter, { fallback: '/profile' })
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobileTabHeader sticky title="隐私空间" showRightButtons={false} onBack={goBack} />
          <DesktopPageHeader sticky titleAlign="start" title="隐私空间" onBack={goBack} />
        </>
      }
      contentClassName="px-6 pt-2 pb-[max(var(--safe-area-bottom),clamp(0.5rem,5dvh,3rem))] md:pb-14"
    >
      {!isOnline && (
        <p role="status" className="mx-auto my-3 rounded-inner bg-warning-soft px-3 py-2 text-sm text-warning">
          当前离线：隐私空间解锁需要联网，恢复网络后会自动重试。
        </p>
      )}
      {chooseContent(session, isOnline)}
    </PageLayout>
  )
}

/**
 * The order of the checks matters. Missing encryption comes first, since neither a PIN nor a retry
 * could help then. The optional chaining also covers an environment without any crypto object.
 */
function chooseContent({ status, initError, isLoading, retry }: PrivateSpaceSession, isOnline: boolean): ReactNode {
  // Browsers provide `crypto.subtle` only over https and on localhost.
  if (!globalThis.crypto?.subtle)
    return (
      <StateNotice
        mark={<VelmorinePrivacy size={56} strokeWidth={1} />}
        title="隐私空间需要安全连接"
        text="请用 https:// 开头的地址打开岚汐记，浏览器只在那里提供加密"
        className="m-auto"
      />
    )
  // A known status wins over initError, so a failed reload doesn't take the unlock screen away.
  if (status) return <VaultUnlockScreen status={status} />
  // Neither a status nor an error means that the first answer is still awaited.
  if (!initError) return <Spinner className="m-auto" />
  // The button shows isLoading as busy, so a retry is visible while the old error is still
  // displayed.
  return (
    <StateNotice
      mark={<CircleAlert className="size-14 text-muted-foreground" strokeWidth={1} />}
      title={initError}
      text={isOnline ? '请稍后重试或检查服务状态' : '恢复网络后会自动重试'}
      className="m-auto"
    >
      <Button variant="secondary" busy={isLoading} onClick={retry}>
        重试
      </Button>
    </StateNotice>
  )
}

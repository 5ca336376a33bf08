import { Lock, Settings } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { VelmorinePrivacy } from '@/ui/icons/brandIcons'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageLayout } from '@/ui/page/PageLayout'

interface PrivateSpaceContentProps {
  onOpenSettings: () => void
  onLock: () => void
}

export function PrivateSpaceContent({ onOpenSettings, onLock }: PrivateSpaceContentProps) {
  const goBack = () => navigateBack(appRouter, { fallback: '/profile' })
  const lock = (
    <Button variant="secondary" size="sm" aria-label="锁定隐私空间" onClick={onLock}>
      <Lock className="size-4" />
      锁定
    </Button>
  )
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobileTabHeader
            sticky
            title="隐私空间"
            onBack={goBack}
            rightSlot={
              <>
                <HeaderIconButton ariaLabel="隐私空间设置" onClick={onOpenSettings}>
                  <Settings />
                </HeaderIconButton>
                {lock}
              </>
            }
          />
          <DesktopPageHeader
            sticky
            leading={<Lock className="size-4" />}
            title="隐私空间"
            onBack={goBack}
            actions={
              <>
                <Button variant="ghost" size="sm" onClick={onOpenSettings}>
                  <Settings className="size-4" />
                  设置
                </Button>
                {lock}
              </>
            }
          />
        </>
      }
    >
      <EmptyState icon={VelmorinePrivacy} title="隐私空间里还没有文件" className="m-auto" />
    </PageLayout>
  )
}

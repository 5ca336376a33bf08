import { Lock } from 'lucide-react'
import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { vaultFiles } from '@/media/private/vaultFiles'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { DriveBrowser } from './DriveBrowser'
import { PullToVault } from './PullToVault'

/** The drive on a page of its own. */
export function DrivePage() {
  const [column, setColumn] = useState<HTMLElement | null>(null)
  const search = <HeaderSearchButton onClick={() => appRouter.push('/search')} />
  return (
    <PageLayout
      fullHeight
      contentRef={setColumn}
      contentClassName="overflow-x-hidden"
      header={
        <>
          <MobileTabHeader sticky title="网盘" rightSlot={search} />
          <DesktopPageHeader
            sticky
            title="网盘"
            leading={<VelmorineDrive size={20} className="mr-1 shrink-0" />}
            onBack={() => navigateBack(appRouter)}
            actions={
              <>
                {vaultFiles() && (
                  <Button
                    variant="secondary"
                    size="sm"
                    aria-label="进入隐私空间"
                    className="mr-1 font-normal"
                    onClick={() => appRouter.push('/private')}
                  >
                    <Lock size={16} aria-hidden />
                    隐私空间
                  </Button>
                )}
                {search}
              </>
            }
          />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="grow pt-1 pb-[calc(var(--safe-area-bottom)+2rem)]">
        <PullToVault scrollContainer={column}>
          <DriveBrowser scrollContainer={column} canSwipe />
        </PullToVault>
      </PageContainer>
    </PageLayout>
  )
}

import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

/** Where a page should be and none can be shown: the way back stands, and a notice says why. */
export function NoPageFrame({ title, children }: { title: string; children: ReactNode }) {
  const header = { sticky: true, title, onBack: () => navigateBack(appRouter) }
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader {...header} />
          <DesktopPageHeader {...header} titleAlign="start" />
        </>
      }
      contentClassName="justify-center pb-[20vh]"
    >
      {children}
    </PageLayout>
  )
}

import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

/** Where a page should be and none can be shown: the way back stands, and a notice says why. */
export function NoPageFrame({ title, children }: { title: string; children: ReactNode }) {
  return (
    <PageLayout
      fullHeight
      header={<PageHeader title={title} onBack={() => navigateBack(appRouter)} />}
      contentClassName="justify-center pb-[20vh]"
    >
      {children}
    </PageLayout>
  )
}

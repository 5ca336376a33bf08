import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

/** The frame of a page that can't be shown: a header with a back button, and a notice with the reason. */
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

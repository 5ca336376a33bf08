import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { CloudPcPanel } from './CloudPcPanel'

const goBack = () => navigateBack(appRouter, { fallback: actionSegmentHref('tasks', 'projects') })

/** The machine on which the projects' tasks run. Nothing here is cached, so the page needs a connection. */
export function CloudPcPage() {
  const { online, canWork } = usePageActivity()
  return (
    <PageLayout fullHeight header={<PageHeader title="云电脑" onBack={goBack} />}>
      {online ? (
        <PageContainer maxWidth="desktop" className="pt-2 pb-10">
          <CloudPcPanel isActive={canWork} />
        </PageContainer>
      ) : (
        <NeedsNetworkNotice
          feature="云电脑管理"
          description="联网后可查看状态、实时用量和电脑操作。"
          className="my-auto"
        />
      )}
    </PageLayout>
  )
}

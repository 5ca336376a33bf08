import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Button } from '@/ui/form/Button'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

/** An address that leads nowhere: mistyped, or from a newer release. */
export function UnknownPage() {
  const header = { sticky: true, title: '没有这个页面', onBack: () => navigateBack(appRouter) }
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader {...header} />
          <DesktopPageHeader {...header} />
        </>
      }
      contentClassName="justify-center pb-[20vh]"
    >
      <EmptyState
        icon={VelmorineConstellation}
        title="这里什么也没有"
        hint="地址可能写错了，或者内容已经搬走"
        action={<Button onClick={() => appRouter.replace('/')}>回到首页</Button>}
      />
    </PageLayout>
  )
}

import { useAuth } from '@/auth/useAuth'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import { WebPageApi } from '@/services/WebPageApi'
import { Button } from '@/ui/form/Button'
import { VelmorineDrive } from '@/ui/icons/brandIcons'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { WebPageThumbCard } from './WebPageThumbCard'

const search = () => appRouter.push('/search?tab=webpage')

export function WebPagesPage() {
  const { user, isAuthenticated } = useAuth()
  return (
    <PageLayout
      header={
        <>
          <MobileTabHeader sticky title="我的网页" onSearchClick={search} />
          <DesktopPageHeader
            sticky
            title="我的网页"
            titleAlign="start"
            onBack={() => navigateBack(appRouter)}
            actions={<HeaderSearchButton onClick={search} />}
          />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="flex grow flex-col py-4">
        {isAuthenticated && <WebPagesGrid userId={user?.id ?? null} />}
      </PageContainer>
    </PageLayout>
  )
}

function WebPagesGrid({ userId }: { userId: string | null }) {
  const pages = useLocalFirstQuery({
    key: ['webpage', 'list', { userId }],
    fetcher: WebPageApi.list,
  })
  const openPage = useOpenWebPage()
  const { data } = pages
  if (pages.isInitialLoading) return <Spinner className="m-auto" />
  if (!data)
    return (
      <LoadFailed message="网页列表加载失败" onRetry={() => void pages.refresh({ force: true })} className="my-auto" />
    )
  if (!data.length)
    return (
      <EmptyState
        icon={VelmorineDrive}
        title="还没有生成过网页，去和管家说一声试试"
        action={<Button onClick={() => appRouter.push('/')}>去和管家聊聊</Button>}
        className="my-auto"
      />
    )
  return (
    <ul className="grid grid-cols-2 gap-x-4 gap-y-6 sm:grid-cols-3 xl:grid-cols-[repeat(auto-fill,minmax(9rem,1fr))]">
      {data.map((page) => (
        <li key={page.id}>
          <WebPageThumbCard item={page} onOpen={openPage} />
        </li>
      ))}
    </ul>
  )
}

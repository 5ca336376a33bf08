/*
 * Builds a placeholder page from a route alone: the route decides the title, and together with the
 * window's width it decides the header.
 */
import { useLocation } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { pageTitle } from '@/core/pages/pageTitles'
import { findPrimaryTab } from '@/core/pages/primaryTabs'
import { VelmorineWorkspace } from '@/ui/icons/brandIcons'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { EmptyState } from '@/ui/page/EmptyState'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageLayout } from '@/ui/page/PageLayout'

/** Holds the place of a page that has yet to be built. */
export function UnderConstructionPage({ path }: { path?: string }) {
  const [location] = useLocation()
  // A given path wins over the current address, so the page can also stand for a route other than
  // the one in the URL.
  const route = path ?? location
  const tab = findPrimaryTab(route)
  // A main tab uses its own label, and other routes take their title from pageTitle.
  const title = tab?.label ?? pageTitle(route)
  const isPhone = useLayoutMode().modeByWidth === 'phone'
  const goBack = () => navigateBack(appRouter)
  // A main tab gets no back button in either layout, since it is a top level of the navigation.
  // Other routes can go back: on a phone through MobilePageHeader, otherwise through
  // DesktopPageHeader.
  const header = !isPhone ? (
    <DesktopPageHeader sticky title={title} onBack={tab ? undefined : goBack} />
  ) : tab ? (
    <MobileTabHeader sticky title={title} />
  ) : (
    <MobilePageHeader sticky title={title} onBack={goBack} />
  )
  return (
    <PageLayout header={header}>
      <EmptyState icon={VelmorineWorkspace} title="这里还在建设中" className="my-auto" />
    </PageLayout>
  )
}

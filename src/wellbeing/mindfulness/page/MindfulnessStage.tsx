/*
 * Lays out the mindfulness page, with the starfield placed in the header slot ahead of the mobile
 * and desktop headers. The two headers share one set of props.
 */
import { History } from 'lucide-react'
import type { ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { GraphStarfield } from '@/graph/backdrop/GraphStarfield'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'

/**
 * Also used by the page as the way out when the catalog cannot be shown.
 */
export const leaveMindfulness = (): void => navigateBack(appRouter)

/** The page layout with a starry background and the header. */
export function MindfulnessStage({ onHistory, children }: { onHistory?: () => void; children: ReactNode }) {
  // Without `onHistory` this is undefined, so neither header gets a history button.
  const history = onHistory && (
    <HeaderIconButton ariaLabel="查看历史记录" onClick={onHistory}>
      <History />
    </HeaderIconButton>
  )
  // The transparent background without a blur lets the stars show through the sticky header.
  const bar = {
    title: '放松',
    sticky: true,
    onBack: leaveMindfulness,
    className: 'bg-transparent backdrop-filter-none',
  }
  return (
    <PageLayout
      fullHeight
      className="*:not-first:relative"
      contentClassName="overflow-x-clip"
      header={
        <>
          <GraphStarfield />
          <MobilePageHeader {...bar} rightContent={history} />
          <DesktopPageHeader {...bar} titleAlign="start" actions={history} />
        </>
      }
    >
      {children}
    </PageLayout>
  )
}

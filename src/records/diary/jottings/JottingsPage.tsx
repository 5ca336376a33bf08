import { useRef } from 'react'
import { useMessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { appRouter } from '@/core/navigation/appRouter'
import { closeTopOverlay, navigateBack } from '@/core/navigation/back'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { JottingStream } from './JottingStream'
import { useDayInView } from './useDayInView'

/** The page with all jottings. Its title is the day that is in view. */
export function JottingsPage() {
  const page = useRef<HTMLDivElement>(null)
  const selection = useMessageSelection()
  const { selectionMode, selectedMessageIds } = selection
  const day = useDayInView(page)
  const title = selectionMode ? `已选 ${selectedMessageIds.length} 条` : (day ?? '随记')
  /** The selection mode counts as an overlay, so "back" ends it and doesn't leave the page. */
  const goBack = () => closeTopOverlay() || navigateBack(appRouter)
  return (
    <PageRoot ref={page} className={FULL_HEIGHT}>
      <MobileTabHeader
        sticky
        title={title}
        onBack={goBack}
        showRightButtons={!selectionMode}
        onSearchClick={() => appRouter.push('/search?tab=note')}
      />
      <DesktopPageHeader titleAlign="start" title={title} onBack={goBack} />
      <div className="min-h-0 grow">
        <JottingStream selection={selection} />
      </div>
    </PageRoot>
  )
}

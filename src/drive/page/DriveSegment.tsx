import { useState } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { PageContainer } from '@/ui/page/PageContainer'
import { DriveBrowser } from './DriveBrowser'
import { PullToVault } from './PullToVault'

/** The drive as a part of the memory page, where a sideways swipe leads to the next part. */
export function DriveSegment() {
  const [column, setColumn] = useState<HTMLElement | null>(null)
  return (
    <div ref={setColumn} className="h-full overflow-x-hidden overflow-y-auto overscroll-contain">
      <PageContainer maxWidth="desktop" className="pt-1" style={useComposerDockPadding('7rem')}>
        <PullToVault scrollContainer={column}>
          <DriveBrowser scrollContainer={column} />
        </PullToVault>
      </PageContainer>
    </div>
  )
}

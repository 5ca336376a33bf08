import { Suspense, useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { ComposerDockProvider } from '@/chat/screen/dock/ComposerDockContext'
import { appRouter } from '@/core/navigation/appRouter'
import {
  DEFAULT_MEMORY_SEGMENT,
  isMemorySegment,
  memorySegmentHref,
  type MemorySegment,
} from '@/core/pages/pageSegments'
import { JourneyHint } from '@/onboarding/JourneyHint'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { SegmentedPager } from '@/shell/navigation/SegmentedPager'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { useVisibleSegment } from '@/shell/navigation/useVisibleSegment'
import { PageLoadingLayout } from '@/ui/page/PageLoadingLayout'
import { PageRoot } from '@/ui/page/PageRoot'
import { MemoryPageHeader } from './MemoryPageHeader'
import { memoryPaneOf } from './memoryPanes'

/** The page "记忆": what the user has recorded, with a tab ("segment") for each kind. */
export function MemoryHub() {
  const { pathname, search } = useSegmentLocation()
  // In earlier releases the connections were a segment of this page, so old links are redirected.
  const isMoved = pathname === '/notes' && new URLSearchParams(search).get('seg') === 'connections'
  useEffect(() => {
    if (isMoved) appRouter.replace('/app-connections')
  }, [isMoved])
  return isMoved ? <PageLoadingLayout /> : <MemorySegments />
}

function MemorySegments() {
  const { isLoading } = useAuth()
  const { segments, segment, switchTo } = useVisibleSegment<MemorySegment>({
    block: 'memory',
    path: '/notes',
    defaultSegment: DEFAULT_MEMORY_SEGMENT,
    isSegment: isMemorySegment,
    hrefFor: memorySegmentHref,
    // A link to a jotting opens the jottings, even if another segment was open last.
    hasUrlSegment: (query) => ['seg', 'messageId', 'anchor'].some((name) => query.has(name)),
  })
  const tabs = { segments, segment, onChange: switchTo }
  if (isLoading) return <PageLoadingLayout header={<MemoryPageHeader {...tabs} />} />

  const { Action, Dock } = memoryPaneOf(segment) ?? {}
  return (
    <ComposerDockProvider>
      <PageRoot className="h-full">
        {/* The segment "assets" shows the drive, which reports the visits of its tabs itself. */}
        {segment !== 'assets' && <PageVisitMarker pageKey={`/notes:${segment}`} />}
        <MemoryPageHeader {...tabs} action={Action && <Action />} />
        {(segment === 'diary' || segment === 'assets') && <JourneyHint page={segment} />}
        <SegmentedPager
          ids={segments}
          testId="memory-segment-pager"
          index={segments.indexOf(segment)}
          count={segments.length}
          onIndexChange={(index) => switchTo(segments[index]!)}
          renderPane={(index) => <MemoryPaneView segment={segments[index]!} />}
          className="min-h-0 grow"
        />
        {Dock ? (
          <Suspense>
            <Dock />
          </Suspense>
        ) : (
          // Hidden for the jottings, because their pane has its own composer.
          <PageComposer pathname="/notes" segment={segment} showOnDesktop hidden={segment === 'timeline'} />
        )}
      </PageRoot>
    </ComposerDockProvider>
  )
}

function MemoryPaneView({ segment }: { segment: MemorySegment }) {
  const Pane = memoryPaneOf(segment)?.Pane
  return Pane ? <Pane /> : null
}

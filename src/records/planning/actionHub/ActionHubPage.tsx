import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { ComposerDockProvider } from '@/chat/screen/dock/ComposerDockContext'
import { appRouter } from '@/core/navigation/appRouter'
import {
  ACTION_SEGMENT_LABELS,
  actionSegmentHref,
  DEFAULT_ACTION_SEGMENT,
  hasActionHubQuery,
  isActionSegment,
  resolveActionSegment,
  type ActionSegment,
} from '@/core/pages/actionHub'
import { JourneyHint } from '@/onboarding/JourneyHint'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { SegmentedPager } from '@/shell/navigation/SegmentedPager'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { useSegmentDots } from '@/shell/navigation/useSegmentDots'
import { useVisibleSegment } from '@/shell/navigation/useVisibleSegment'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { PageRoot } from '@/ui/page/PageRoot'
import { SegmentedPageHeader } from '@/ui/page/SegmentedPageHeader'
import { actionPaneOf, type ActionPaneHandle } from './actionPanes'

type Handles = Partial<Record<ActionSegment, ActionPaneHandle | null>>

/** The action page ("行动"), with its tabs side by side. */
export function ActionHubPage() {
  const { segments, segment, switchTo } = useVisibleSegment<ActionSegment>({
    block: 'goals',
    path: '/goals',
    defaultSegment: DEFAULT_ACTION_SEGMENT,
    isSegment: isActionSegment,
    hrefFor: (each) => actionSegmentHref(each),
    resolve: (query) => resolveActionSegment(query.get('seg'), query.get('view')),
    hasUrlSegment: hasActionHubQuery,
  })
  const { pathname, search } = useSegmentLocation()
  const query = new URLSearchParams(search)
  const isOldAddress = pathname === '/goals' && !query.has('seg') && query.get('view') === 'goals'
  useEffect(() => {
    if (isOldAddress) switchTo(segment)
  })
  const [handles, setHandles] = useState<Handles>({})

  return (
    <ComposerDockProvider>
      <PageRoot className="h-full">
        <PageVisitMarker pageKey={`/goals:${segment}`} />
        <ActionPageHeader segments={segments} segment={segment} onChange={switchTo} handle={handles[segment]} />
        {segment !== 'habits' && <JourneyHint page={segment} />}
        <SegmentedPager
          ids={segments}
          index={segments.indexOf(segment)}
          count={segments.length}
          onIndexChange={(index) => switchTo(segments[index]!)}
          renderPane={(index) => <ActionPaneView segment={segments[index]!} setHandles={setHandles} />}
          className="min-h-0 grow"
        />
        <PageComposer pathname="/goals" segment={segment} showOnDesktop />
      </PageRoot>
    </ComposerDockProvider>
  )
}

interface ActionPageHeaderProps {
  segments: readonly ActionSegment[]
  segment: ActionSegment
  onChange: (segment: ActionSegment) => void
  handle: ActionPaneHandle | null | undefined
}

function ActionPageHeader({ segments, segment, onChange, handle }: ActionPageHeaderProps) {
  const dots = useSegmentDots('goals', segments, segment)
  const { createLabel, searchHref = '/search', searchLabel } = actionPaneOf(segment) ?? {}
  return (
    <SegmentedPageHeader
      title="行动"
      ariaLabel="行动分段"
      items={segments.map((id) => ({ id, label: ACTION_SEGMENT_LABELS[id] }))}
      activeId={segment}
      onChange={onChange}
      dots={dots}
      actions={
        <>
          {handle && createLabel && (
            <HeaderIconButton ariaLabel={createLabel} title={createLabel} onClick={handle.create}>
              <Plus />
            </HeaderIconButton>
          )}
          {/* If the tab has its own search, its content has to be mounted before the button can open the search. */}
          {(handle || !searchLabel) && (
            <HeaderSearchButton
              ariaLabel={searchLabel}
              onClick={() => (handle?.search ? handle.search() : appRouter.push(searchHref))}
            />
          )}
        </>
      }
    />
  )
}

interface ActionPaneViewProps {
  segment: ActionSegment
  setHandles: (change: (handles: Handles) => Handles) => void
}

function ActionPaneView({ segment, setHandles }: ActionPaneViewProps) {
  const Pane = actionPaneOf(segment)?.Pane
  const [keepHandle] = useState(
    () => (handle: ActionPaneHandle | null) => setHandles((handles) => ({ ...handles, [segment]: handle })),
  )
  if (!Pane) return null
  return <Pane ref={keepHandle} />
}

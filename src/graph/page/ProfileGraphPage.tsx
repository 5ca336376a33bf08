/*
 * Lays out a page whose segments share one header and one pager. `useVisibleSegment` supplies the
 * segments and the current one, and both the header tabs and the pager change it through
 * `switchTo`, so they can't get out of step. The visit marker and the composer receive the same
 * segment. The star search is separate: the header button sets local state that mounts a sheet.
 */
import { useState, type ReactNode } from 'react'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { ComposerDockProvider, useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import {
  DEFAULT_STAR_SEGMENT,
  isStarSegment,
  resolveStarSegment,
  STAR_SEGMENT_LABELS,
  starSegmentHref,
  type StarSegment,
} from '@/core/pages/pageSegments'
import { JourneyHint } from '@/onboarding/JourneyHint'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { SegmentedPager } from '@/shell/navigation/SegmentedPager'
import { useSegmentDots } from '@/shell/navigation/useSegmentDots'
import { useVisibleSegment } from '@/shell/navigation/useVisibleSegment'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageRoot } from '@/ui/page/PageRoot'
import { SegmentedPageHeader } from '@/ui/page/SegmentedPageHeader'
import { StarInsightList } from '../insights/StarInsightList'
import { StarTrack } from '../track/StarTrack'
import { StarDomainPane } from './StarDomainPane'
import { StarSearchSheet } from './StarSearchSheet'

/** "星图": the page with the sky, the milestones and the insights as segments. */
export function ProfileGraphPage() {
  const { segments, segment, switchTo } = useVisibleSegment<StarSegment>({
    block: 'star',
    path: '/profile/graph',
    defaultSegment: DEFAULT_STAR_SEGMENT,
    isSegment: isStarSegment,
    hrefFor: starSegmentHref,
    // `resolve` and `hasUrlSegment` must look at the same parameters. Otherwise the URL could
    // count as naming a segment that is never read from it.
    resolve: (query) => resolveStarSegment(query.get('seg'), query.get('tab')),
    hasUrlSegment: (query) => query.has('seg') || query.has('tab'),
    persistKey: 'graph',
  })
  // The sheet is mounted only while this is true, so its search text is empty at each opening.
  const [isSearching, setSearching] = useState(false)
  return (
    <ComposerDockProvider>
      <PageRoot className="h-full">
        <PageVisitMarker pageKey={`/profile/graph:${segment}`} />
        {/* All segments have the full width, so the tabs don't move when the user switches to the sky. */}
        <div className="flex min-h-0 grow flex-col [--content-max-w:none]">
          <ProfileGraphHeader
            segments={segments}
            segment={segment}
            onChange={switchTo}
            onSearch={() => setSearching(true)}
          />
          <JourneyHint page="star" />
          <SegmentedPager
            ids={segments}
            testId="graph-segment-pager"
            index={segments.indexOf(segment)}
            count={segments.length}
            onIndexChange={(index) => switchTo(segments[index]!)}
            renderPane={(index) => PANES[segments[index]!]}
            className="min-h-0 grow"
          />
        </div>
        {isSearching && <StarSearchSheet onClose={() => setSearching(false)} />}
        <PageComposer pathname="/profile/graph" segment={segment} showOnDesktop />
      </PageRoot>
    </ComposerDockProvider>
  )
}

/**
 * The padding hook runs when a pane renders, not when `PANES` is built, so it's called below
 * `ComposerDockProvider`.
 */
const ScrollingPane = ({ children }: { children: ReactNode }) => (
  <div className="@container h-full overflow-y-auto overscroll-contain">
    <PageContainer maxWidth="desktop" className="pt-2" style={useComposerDockPadding('7rem')}>
      {children}
    </PageContainer>
  </div>
)

/**
 * These elements are created once, when the module loads, and render only when the pager places
 * them. Since the element objects stay the same, React can skip a pane if only the page around it
 * rerenders. `ScrollingPane` is a `const` that is read here, so it must be declared above. The sky
 * goes without it, because it fills the height of its pane and doesn't scroll.
 */
const PANES: Readonly<Record<StarSegment, ReactNode>> = {
  domain: <StarDomainPane />,
  track: (
    <ScrollingPane>
      <StarTrack />
    </ScrollingPane>
  ),
  insight: (
    <ScrollingPane>
      <StarInsightList />
    </ScrollingPane>
  ),
}

interface ProfileGraphHeaderProps {
  segments: readonly StarSegment[]
  segment: StarSegment
  onChange: (segment: StarSegment) => void
  onSearch: () => void
}

function ProfileGraphHeader({ segments, segment, onChange, onSearch }: ProfileGraphHeaderProps) {
  // `useSegmentDots` is a hook although it's called inside the JSX, so no early return may be
  // added before this one.
  return (
    <SegmentedPageHeader
      title="星图"
      ariaLabel="星图分段"
      items={segments.map((id) => ({ id, label: STAR_SEGMENT_LABELS[id] }))}
      activeId={segment}
      onChange={onChange}
      dots={useSegmentDots('star', segments, segment)}
      actions={<HeaderSearchButton ariaLabel="搜索岚汐" title="搜索岚汐" onClick={onSearch} />}
    />
  )
}

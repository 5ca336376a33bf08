import { useAuth } from '@/auth/useAuth'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import type { SecondaryNavBlockId } from './navLayout'
import { BADGE_SEGMENT_KEYS, type BadgeSegmentKey } from './seenMarks'
import { useTabBadges } from './useTabBadges'

/** Tells which segment tabs of a main page have a dot on phones. The current segment counts as seen. */
export function useSegmentDots<Segment extends string>(
  block: SecondaryNavBlockId,
  segments: readonly Segment[],
  current: Segment,
): Record<Segment, boolean> {
  const { pageActive } = usePageActivity()
  const isPhone = useIsMobile()
  const keyOf = (segment: Segment): BadgeSegmentKey | undefined =>
    BADGE_SEGMENT_KEYS.find((key) => key === `${block}:${segment}`)
  const { segmentDots } = useTabBadges({
    enabled: pageActive && isPhone,
    activeTab: block,
    activeSegment: keyOf(current),
    scopeKey: useAuth().user?.id,
  })
  return Object.fromEntries(
    segments.map((segment) => {
      const key = keyOf(segment)
      return [segment, !!key && segmentDots[key]]
    }),
  ) as Record<Segment, boolean>
}

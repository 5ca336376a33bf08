import { Suspense, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { MEMORY_SEGMENT_LABELS, type MemorySegment } from '@/core/pages/pageSegments'
import { useSegmentDots } from '@/shell/navigation/useSegmentDots'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { SegmentedPageHeader } from '@/ui/page/SegmentedPageHeader'

interface MemoryPageHeaderProps {
  segments: readonly MemorySegment[]
  segment: MemorySegment
  onChange?: (segment: MemorySegment) => void
  action?: ReactNode
}

/** The tab of the search page that the search button opens, and the button's label. */
const SEARCHES: Partial<Record<MemorySegment, { tab?: string; label?: string }>> = {
  timeline: { tab: 'note' },
  diary: { tab: 'diary' },
  assets: { tab: 'attachment', label: '搜索文件与附件' },
  finance: { label: '全站搜索' },
}

export function MemoryPageHeader({ segments, segment, onChange, action }: MemoryPageHeaderProps) {
  const dots = useSegmentDots('memory', segments, segment)
  const { tab, label = `搜索${MEMORY_SEGMENT_LABELS[segment]}` } = SEARCHES[segment] ?? {}
  return (
    <SegmentedPageHeader
      title="记忆"
      ariaLabel="记忆分段"
      items={segments.map((id) => ({ id, label: MEMORY_SEGMENT_LABELS[id] }))}
      activeId={segment}
      onChange={(next) => onChange?.(next)}
      dots={dots}
      actions={
        <>
          <Suspense>{action}</Suspense>
          <HeaderSearchButton title={label} onClick={() => appRouter.push(tab ? `/search?tab=${tab}` : '/search')} />
        </>
      }
    />
  )
}

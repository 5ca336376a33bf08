import { CalendarClock } from 'lucide-react'
import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'
import { VelmorineInsight } from '@/ui/icons/brandIcons'
import { EndOfListMarker } from '@/ui/lists/EndOfListMarker'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'
import { insightTitle } from './insightText'
import { StarInsightCard } from './StarInsightCard'
import { useStarInsights } from './useStarInsights'

/** "洞察": what the assistant reads out of each two weeks. */
export function StarInsightList() {
  const { list, hasFailed, isLoading, isLoadingMore, refresh, loadMore } = useStarInsights()
  const { open } = useOpenInPaneOrRoute()
  // What stands stays while it is asked for anew.
  const isFirst = !list && !hasFailed
  return (
    <>
      <header className="flex min-h-7 items-center justify-between px-1 pb-2 text-xs text-muted-foreground">
        <span className="tabular-nums">{isFirst || isLoading ? '加载中…' : `共 ${list?.total ?? 0} 篇洞察`}</span>
        <span className="inline-flex items-center gap-1.5">
          <CalendarClock size={14} aria-hidden />
          每周一自动生成
        </span>
      </header>
      {isFirst ? (
        <div role="status" aria-label="正在加载洞察" className="grid gap-stack @4xl:grid-cols-2 @4xl:gap-4">
          <Skeleton className="h-44 rounded-card" />
          <Skeleton className="h-44 rounded-card" />
        </div>
      ) : hasFailed && !isLoading ? (
        <LoadFailed title="洞察加载失败，请稍后重试" message="" onRetry={refresh} className="pt-16" />
      ) : list?.items.length ? (
        <>
          <ul className="grid gap-stack @4xl:grid-cols-2 @4xl:gap-4">
            {list.items.map((insight) => (
              <li key={insight.id}>
                <StarInsightCard
                  insight={insight}
                  onOpen={(id) =>
                    open(
                      { kind: 'entity', entity: 'diary', id, title: insightTitle(insight.content) },
                      `/diary-detail?id=${encodeURIComponent(id)}`,
                    )
                  }
                />
              </li>
            ))}
          </ul>
          {list.hasMore && !isLoadingMore && (
            <p className="pt-5 text-center text-xs text-muted-foreground">上滑加载更多</p>
          )}
          <EndOfListMarker
            hasMore={list.hasMore}
            isLoading={isLoadingMore}
            onReached={loadMore}
            margin="100px"
            endText="没有更多了"
          />
        </>
      ) : (
        <EmptyState
          icon={VelmorineInsight}
          title="还没有星图洞察"
          hint={'每周一，管家会从你最近两周的记录里\n提炼一次专属于你的星图洞察'}
          className="pt-16 [&_p]:whitespace-pre-line"
        />
      )}
    </>
  )
}

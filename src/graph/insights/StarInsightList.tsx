import { CalendarClock } from 'lucide-react'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { DiariesApi, STAR_INSIGHT_TAG, type DiaryEntry } from '@/services/DiariesApi'
import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'
import { VelmorineInsight } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { EmptyState } from '@/ui/page/EmptyState'
import { Skeleton } from '@/ui/page/Skeleton'
import { insightTitle } from './insightText'
import { StarInsightCard } from './StarInsightCard'

const INSIGHTS: PagedListConfig<DiaryEntry> = {
  domain: 'diaries',
  op: 'insights',
  pageSize: 20,
  getId: ({ id }) => id,
  fetchPage: async (page, limit) => {
    const { data, total, hasMore } = await DiariesApi.getByTag(STAR_INSIGHT_TAG, page, limit)
    return { items: data, total, totalPages: hasMore ? page + 1 : page }
  },
}

/** "洞察": the insights that the assistant derives from two weeks of records. */
export function StarInsightList() {
  const insights = useLocalFirstPagedList(INSIGHTS)
  const { items, total, loading, loadingMore, hasMore, hasFailed, loadMore } = insights
  const { open } = useOpenInPaneOrRoute()
  const isKnown = items.length > 0 || !(loading || hasFailed)
  return (
    <>
      <header className="flex min-h-7 items-center justify-between px-1 pb-2 text-xs text-muted-foreground">
        <span className="tabular-nums">{isKnown ? `共 ${total} 篇洞察` : loading && '加载中…'}</span>
        <span className="inline-flex items-center gap-1.5">
          <CalendarClock size={14} aria-hidden />
          每周一自动生成
        </span>
      </header>
      <ListStates
        query={insights}
        failed="洞察加载失败"
        loading={
          <div role="status" aria-label="正在加载洞察" className="grid gap-stack @4xl:grid-cols-2 @4xl:gap-4">
            <Skeleton className="h-44 rounded-card" />
            <Skeleton className="h-44 rounded-card" />
          </div>
        }
        empty={
          <EmptyState
            icon={VelmorineInsight}
            title="还没有星图洞察"
            hint={'每周一，管家会从你最近两周的记录里\n提炼一次专属于你的星图洞察'}
            className="pt-16 [&_p]:whitespace-pre-line"
          />
        }
      >
        {(entries) => (
          <>
            <ul className="grid gap-stack @4xl:grid-cols-2 @4xl:gap-4">
              {entries.map((insight) => (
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
            <LoadMoreTrigger
              hasMore={hasMore}
              isLoading={loadingMore}
              onReached={() => void loadMore()}
              margin="100px"
              moreText="上滑加载更多"
              endText="没有更多了"
            />
          </>
        )}
      </ListStates>
    </>
  )
}

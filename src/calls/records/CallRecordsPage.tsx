import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { formatDateKey, formatDayHeading } from '@/core/text/dateTexts'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { AiApi, type CallRecord } from '@/services/AiApi'
import { DEFAULT_ASSISTANT_NAME } from '@/services/assistantName'
import { Button } from '@/ui/form/Button'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { CallCard } from './CallCard'

/** The list of calls, newest first. */
const CALLS: PagedListConfig<CallRecord> = {
  domain: 'call-records',
  op: 'list',
  pageSize: 20,
  getId: ({ id }) => id,
  fetchPage: (_, limit, cursor) => AiApi.listCallRecords({ cursor, limit }),
}

/** All calls with the assistant, by day. */
export function CallRecordsPage() {
  const calls = useLocalFirstPagedList(CALLS)
  const today = useToday()
  const goBack = () => navigateBack(appRouter)
  return (
    <PageLayout fullHeight header={<PageHeader title="通话记录" onBack={goBack} />}>
      <PageContainer
        maxWidth="desktop"
        className="flex grow flex-col gap-section pt-2 pb-[calc(var(--safe-area-bottom)+1.5rem)]"
      >
        <ListStates
          query={calls}
          failed="通话记录加载失败"
          empty={
            <EmptyState
              icon={VelmorineAssistant}
              title="暂无通话记录"
              hint={`和${DEFAULT_ASSISTANT_NAME}通话后，这里会显示记录`}
              className="my-auto"
            />
          }
        >
          {(records) => (
            <>
              {groupByDay(records).map((day) => (
                <section key={day[0]!.id}>
                  <h2 className="px-1 pb-2 text-xs text-muted-foreground">
                    {formatDayHeading(day[0]!.createdAt, today)}
                  </h2>
                  <div className="grid gap-stack">
                    {day.map((record) => (
                      <CallCard key={record.id} card={{ ...record, type: 'call' }} />
                    ))}
                  </div>
                </section>
              ))}
              {calls.hasMore && (
                <Button variant="secondary" busy={calls.loadingMore} onClick={() => void calls.loadMore()}>
                  {calls.loadingMore ? '加载中…' : '加载更多'}
                </Button>
              )}
            </>
          )}
        </ListStates>
      </PageContainer>
    </PageLayout>
  )
}

/** Groups neighbouring records of the same day, without changing the order of the list. */
function groupByDay(records: readonly CallRecord[]): CallRecord[][] {
  const days: CallRecord[][] = []
  for (const record of records) {
    const last = days.at(-1)
    if (last && formatDateKey(last[0]!.createdAt) === formatDateKey(record.createdAt)) last.push(record)
    else days.push([record])
  }
  return days
}

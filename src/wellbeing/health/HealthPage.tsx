/*
 * Shows the health data of connected devices for a chosen number of days and lets the user
 * synchronise it. One query loads the providers, the overview and the latest workouts together and
 * hands each part to its own section. What appears depends on that query: placeholders while
 * loading, an error with a retry button, a hint to connect a device, or the data itself. When the
 * address says that a device was just connected, a first synchronisation starts by itself.
 */
import { LoaderCircle, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { HealthApi } from '@/services/HealthApi'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineHealth } from '@/ui/icons/brandIcons'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Skeleton } from '@/ui/page/Skeleton'
import { HealthRecords } from './HealthRecords'
import { HealthSources } from './HealthSources'
import { HealthSummary } from './HealthSummary'

const TITLE = '健康数据'
/**
 * In days. The first entry is both the range selected on opening and the one used by the first
 * synchronisation.
 */
const RANGES = [7, 30]
const WORKOUTS_SHOWN = 10

const leave = (): void => navigateBack(appRouter)

/** Data from fitness bands and watches. */
export function HealthPage() {
  const [days, setDays] = useState(RANGES[0]!)
  // The range is part of the key, so each range is cached as its own entry and one never shows the
  // numbers of the other.
  const query = useLocalFirstQuery({
    key: ['health', 'overview', { days }],
    schema: 1,
    // The three requests run in parallel and succeed or fail as one: if one is rejected, the whole
    // load fails. The workouts are limited by number, not by the chosen range.
    fetcher: async () => {
      const [{ providers }, overview, { items: workouts }] = await Promise.all([
        HealthApi.getProviders(),
        HealthApi.getOverview(days),
        HealthApi.getWorkouts({ limit: WORKOUTS_SHOWN }),
      ])
      return { providers, overview, workouts }
    },
  })
  useFirstSync()
  const { isBusy, run } = useBusy()
  // Asks for the range currently on screen. The success message with its counts appears only after
  // the server has answered.
  const sync = () =>
    run(async () => {
      const { dailySummaries, samples, workouts } = await HealthApi.sync({ days })
      toast.success(`同步完成：日聚合 ${dailySummaries} 条、采样 ${samples} 条、运动 ${workouts} 条`)
    }, '同步失败，请稍后重试')

  const { data } = query
  // Stays disabled until the data is there and at least one provider is connected, since before
  // that there is nothing to synchronise.
  const syncButton = (
    <HeaderIconButton
      ariaLabel="同步数据"
      title="同步数据"
      disabled={isBusy || !data?.providers.some(({ bound }) => bound)}
      onClick={() => void sync()}
    >
      {isBusy ? <LoaderCircle className="animate-spin" /> : <RefreshCw />}
    </HeaderIconButton>
  )
  // Existing data is checked first, so a refresh or a failed refresh doesn't replace it with
  // placeholders or an error. The range chips also show while there is no data, so that the user
  // can switch to the other range if one fails to load. They disappear only when it is known that
  // no device is connected.
  return (
    <PageLayout fullHeight header={<PageHeader title={TITLE} onBack={leave} actions={syncButton} />}>
      <PageContainer
        maxWidth="desktop"
        className="flex grow flex-col gap-section pt-2 pb-[calc(var(--safe-area-bottom)+2.5rem)]"
      >
        {data && <HealthSources providers={data.providers} />}
        {(!data || data.overview.bound) && (
          <div role="group" aria-label="时间范围" className="-mb-3 flex gap-2">
            {RANGES.map((range) => (
              <ChoiceChip key={range} isChosen={range === days} onClick={() => setDays(range)}>
                近 {range} 天
              </ChoiceChip>
            ))}
          </div>
        )}
        {data ? (
          data.overview.bound ? (
            <>
              <HealthSummary overview={data.overview} />
              <HealthRecords workouts={data.workouts} sleepSessions={data.overview.sleepSessions} />
            </>
          ) : (
            <EmptyState
              icon={VelmorineHealth}
              title="绑定手环后，这里会展示你的步数、心率、睡眠与运动数据"
              className="my-auto"
            />
          )
        ) : query.isInitialLoading || query.isRefreshing ? (
          <>
            <Skeleton className="h-24 w-full rounded-card" />
            <Skeleton className="h-64 w-full rounded-card" />
          </>
        ) : (
          <ContentUnavailable
            failed="健康数据加载失败"
            failure={query.error}
            offline="联网后打开过这段时间，断网也能查看"
            onRetry={() => void query.refresh({ force: true })}
          />
        )}
      </PageContainer>
    </PageLayout>
  )
}

/** Starts the first synchronisation when the user returns from the manufacturer's page after connecting a device. */
function useFirstSync(): void {
  useEffect(() => {
    // `?bound=1` means that a device was just connected. It is removed, so that the synchronisation starts only once.
    if (new URLSearchParams(window.location.search).get('bound') !== '1') return
    // Replaces the history entry rather than adding one, so that going back doesn't lead to the
    // address with `bound=1` again.
    appRouter.replace('/health')
    toast.success('绑定成功，正在同步数据')
    // Nothing waits for this call, so it handles its own failure, which would otherwise be an
    // unhandled rejection. It is logged without a message to the user.
    HealthApi.sync({ days: RANGES[0] }).catch((failure: unknown) =>
      appLogger.error('[Health] Initial sync failed', { error: failureText(failure) }),
    )
  }, [])
}

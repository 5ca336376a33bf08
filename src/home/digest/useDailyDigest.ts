import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { usePolling } from '@/core/activity/usePolling'
import { isNotFound } from '@/core/http/ApiError'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { DailyDigestApi, type DailyDigest } from '@/services/DailyDigestApi'
import { useDigestRead } from './useDigestRead'

const POLL_MS = 3_000
const MAX_WAIT_MS = 30_000

export const showDigestOf = (date: string): void => appRouter.replace(`/daily-digest?date=${encodeURIComponent(date)}`)

const keyOf = (date: string): QueryKey => ['daily-digest', 'detail', { date }]

/** Returns null if the server has no digest. Other errors are thrown, so that a cached digest stays. */
async function fetchDigest(date: string | null): Promise<DailyDigest | null> {
  try {
    return (await (date ? DailyDigestApi.getByDate(date) : DailyDigestApi.latest())) ?? null
  } catch (failure) {
    if (isNotFound(failure)) return null
    throw failure
  }
}

/** Loads the digest of a date. Without a date it loads the latest one and adds its date to the URL. */
export function useDailyDigest(date: string | null) {
  const {
    data: digest,
    source,
    isInitialLoading,
    refresh,
  } = useLocalFirstQuery<DailyDigest | null>({
    key: keyOf(date ?? 'latest'),
    fetcher: () => fetchDigest(date),
  })
  const { data: dates = [] } = useLocalFirstQuery<string[]>({
    key: ['daily-digest', 'dates'],
    fetcher: async () =>
      (await DailyDigestApi.list(14)).filter(({ status }) => status === 'ready').map((summary) => summary.date),
  })
  const isReady = digest?.status === 'ready'
  const shownDate = digest?.date ?? ''
  const isFromServer = source === 'network'
  const { markRead } = useDigestRead(isReady ? shownDate : '')
  useEffect(() => {
    if (!shownDate) return
    if (isReady) markRead()
    // A cached copy may be yesterday's digest, and with its date in the URL it would stay.
    if (date || !isFromServer) return
    // Also cached under its date. Otherwise the page would show its loading state again for the new URL.
    void writeQueryCache(keyOf(shownDate), digest)
    showDigestOf(shownDate)
    // Runs once for each digest that arrives.
    // eslint-disable-next-line react-hooks/exhaustive-deps
  }, [shownDate, isReady, date, isFromServer])
  return {
    digest,
    dates: dates ?? [],
    isLoading: isInitialLoading,
    /** Loading failed, so it is unknown whether there is a digest. */
    hasFailed: digest === undefined && !isInitialLoading,
    retry: () => void refresh({ force: true }),
    shownDate: date ?? shownDate,
  }
}

/** Lets the server create today's digest, and shows it as soon as it is ready. */
export function useMakeDigest() {
  const [isAsking, setAsking] = useState(false)
  const [since, setSince] = useState<number>()
  const isRunning = useRef(false)
  const isOnView = useIsOnView()
  const finish = (date: string | undefined) => {
    setSince(undefined)
    if (!date) return
    recordsChanged('daily-digest')
    if (isOnView.current) showDigestOf(date)
  }
  usePolling({
    enabled: since !== undefined,
    intervalMs: POLL_MS,
    pollImmediately: false,
    async onPoll() {
      const isLate = () => Date.now() - (since ?? 0) > MAX_WAIT_MS
      try {
        const pick = await DailyDigestApi.latest()
        if (!pick || ['ready', 'failed'].includes(pick.status) || isLate()) finish(pick?.date)
      } catch (error) {
        if (isLate()) finish(undefined)
        throw error
      }
    },
  })
  const make = async () => {
    if (isRunning.current) return
    isRunning.current = true
    setAsking(true)
    try {
      await DailyDigestApi.generateToday()
      toast.info('管家正在为你准备今日精选，稍等片刻～')
      setSince(Date.now())
    } catch (error) {
      appLogger.warnUnlessTransient('[DailyDigest] 触发生成失败', failureText(error))
      toast.error(outcomeText(error, '生成失败，请稍后再试'))
    } finally {
      isRunning.current = false
      setAsking(false)
    }
  }
  return { isMaking: isAsking || since !== undefined, make: () => void make() }
}

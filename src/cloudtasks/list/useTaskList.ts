import { useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { appLogger } from '@/core/log/appLogger'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi, type RemoteJob, type RemoteJobListPage } from '@/services/RemoteJobsApi'

const PAGE_SIZE = 50
const POLL_MS = 4_000

interface TaskView {
  statuses?: readonly string[]
  keyword?: string
  projectId?: string
  withCounts?: boolean
}

/** Pages after the first, as far as they were asked for. */
interface Older {
  view: string
  jobs: readonly RemoteJob[]
  cursor?: string | null
}

const without = (jobs: readonly RemoteJob[], known: readonly RemoteJob[]) => {
  const ids = new Set(known.map(({ id }) => id))
  return jobs.filter(({ id }) => !ids.has(id))
}

/** New tasks push the last ones off the first page. They stay on view, others that are missing are gone. */
function pushedOut(before: readonly RemoteJob[], now: readonly RemoteJob[]): RemoteJob[] {
  const last = now.at(-1)
  return last ? without(before, now).filter(({ pinned, createdAt }) => !pinned && createdAt <= last.createdAt) : []
}

/** The user's tasks: from the device at once, then from the server, and again and again while something goes on. */
export function useTaskList({ statuses, keyword, projectId, withCounts }: TaskView = {}) {
  const asked = { status: statuses?.join(','), q: keyword || undefined, projectId, limit: PAGE_SIZE }
  const view = JSON.stringify(asked)
  const [held, setOlder] = useState<Older>()
  const older = held?.view === view ? held : undefined
  const [isLoadingMore, setIsLoadingMore] = useState(false)
  const query = useLocalFirstQuery<RemoteJobListPage>({
    key: ['remote-job', 'list', { ...asked, withCounts }],
    schema: 1,
    // Each visit asks.
    policy: { ttlMs: 0 },
    fetcher: async () => {
      const page = await RemoteJobsApi.list({ ...asked, withCounts })
      const moved = pushedOut(first, page.jobs)
      if (moved.length)
        setOlder((now) => (now?.view === view ? { ...now, jobs: [...moved, ...without(now.jobs, moved)] } : now))
      return page
    },
  })
  const first = query.data?.jobs ?? []
  const cursor = older ? older.cursor : query.data?.nextCursor

  /** Reads on from a place in the list until there are so many. */
  const readOn = async (from: string | null | undefined, count: number): Promise<Older> => {
    const jobs: RemoteJob[] = []
    let next = from
    while (next && jobs.length < count) {
      const page = await RemoteJobsApi.list({ ...asked, cursor: next })
      jobs.push(...page.jobs)
      next = page.jobs.length ? page.nextCursor : null
    }
    return { view, jobs, cursor: next }
  }
  const loadMore = async () => {
    if (!cursor || isLoadingMore) return
    setIsLoadingMore(true)
    try {
      const more = await readOn(cursor, 1)
      setOlder((now) => {
        const before = now?.view === view ? now.jobs : []
        return { ...more, jobs: [...before, ...without(more.jobs, before)] }
      })
    } catch (failure) {
      appLogger.warnUnlessTransient('[RemoteJobs] 加载更多失败', failure)
    }
    setIsLoadingMore(false)
  }
  const refresh = async () => {
    await query.refresh({ force: true })
    if (!older) return
    try {
      const again = await readOn(query.data?.nextCursor, older.jobs.length)
      setOlder((now) => (now === older || now?.view === view ? again : now))
    } catch (failure) {
      appLogger.warnUnlessTransient('[RemoteJobs] 加载更多失败', failure)
    }
  }
  const { running = 0, queued = 0 } = query.data?.concurrency ?? {}
  usePolling({
    enabled: running + queued > 0,
    intervalMs: POLL_MS,
    onPoll: () => query.refresh({ force: true }),
  })
  useRefreshOnFocus({ active: true, onRefresh: refresh })

  return {
    /** Nothing before the first answer, the device's included. */
    jobs: query.data && [...first, ...without(older?.jobs ?? [], first)],
    counts: query.data?.counts,
    archivedCount: query.data?.archivedCount ?? 0,
    isLoading: query.isInitialLoading,
    hasFailed: !!query.error,
    hasMore: !!cursor,
    isLoadingMore,
    loadMore: () => void loadMore(),
    refresh,
  }
}

import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { RemoteJobsApi, type RemoteJob, type RemoteJobListPage } from '@/services/RemoteJobsApi'

const PAGE_SIZE = 50
const POLL_MS = 4_000

interface TaskView {
  statuses?: readonly string[]
  keyword?: string
  /** Lists only archived tasks. By default, these are left out. */
  archived?: boolean
  withCounts?: boolean
}

/** Totals for all tasks, not only those of one page. They are taken from the first page. */
type Summary = Pick<RemoteJobListPage, 'concurrency' | 'counts' | 'archivedCount'>

/** The user's tasks: first from the cache, then from the server, with polling while tasks are active. */
export function useTaskList({ statuses, keyword, archived, withCounts }: TaskView = {}) {
  const asked = { status: statuses?.join(','), q: keyword || undefined, archived, withCounts }
  const list = useLocalFirstPagedList<RemoteJob>({
    domain: 'remote-job',
    op: 'pages',
    params: asked,
    pageSize: PAGE_SIZE,
    getId: ({ id }) => id,
    async fetchPage(page, limit, cursor) {
      const { jobs, nextCursor, ...summary } = await RemoteJobsApi.list({ ...asked, limit, cursor })
      return { items: jobs, nextCursor, ...(page === 1 && { about: summary }) }
    },
  })
  const { concurrency, counts, archivedCount = 0 } = (list.about ?? {}) as Summary
  const { running = 0, queued = 0 } = concurrency ?? {}
  usePolling({
    enabled: !archived && running + queued > 0,
    intervalMs: POLL_MS,
    pollImmediately: false,
    onPoll: list.refresh,
  })
  return {
    /** `undefined` until the cache or the server has answered. */
    jobs: list.page ? list.items : undefined,
    counts,
    archivedCount,
    isLoading: list.loading,
    /** The list is outdated or incomplete, because a request has failed. */
    hasFailed: list.hasFailed || list.failure !== undefined,
    failure: list.failure,
    hasMore: list.hasMore,
    /** All pages are loaded. */
    isComplete: !!list.page && !list.hasMore && !list.isOffline,
    isLoadingMore: list.loadingMore,
    loadMore: () => void list.loadMore(),
    refresh: list.refresh,
  }
}

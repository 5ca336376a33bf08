import { usePolling } from '@/core/activity/usePolling'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { RemoteJobsApi, type RemoteJob, type RemoteJobListPage } from '@/services/RemoteJobsApi'
import { isSameContent } from '../sameContent'

const PAGE_SIZE = 50
const POLL_MS = 4_000

interface TaskView {
  statuses?: readonly string[]
  keyword?: string
  /** Those that were put away, in place of the others. */
  archived?: boolean
  withCounts?: boolean
}

/** The server's figures for all tasks, sent with the first page. */
type Summary = Pick<RemoteJobListPage, 'concurrency' | 'counts' | 'archivedCount'>

/** The user's tasks: from the device at once, then from the server, and again and again while something goes on. */
export function useTaskList({ statuses, keyword, archived, withCounts }: TaskView = {}) {
  const asked = { status: statuses?.join(','), q: keyword || undefined, archived, withCounts }
  const list = useLocalFirstPagedList<RemoteJob>({
    domain: 'remote-job',
    op: 'pages',
    params: asked,
    pageSize: PAGE_SIZE,
    isEdited: true,
    getId: ({ id }) => id,
    // A row whose task has not changed isn't drawn again.
    renew: (shown, fresh) => (isSameContent(shown, fresh) ? shown : fresh),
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
    onPoll: list.catchUp,
  })
  return {
    /** Nothing before the first answer, the device's included. */
    jobs: list.page ? list.items : undefined,
    counts,
    archivedCount,
    isLoading: list.loading,
    /** What is shown is not what the server has now, or not all of it. */
    hasFailed: list.hasFailed || list.failure !== undefined,
    failure: list.failure,
    hasMore: list.hasMore,
    /** No page is missing. */
    isWhole: !!list.page && !list.nextCursor,
    isLoadingMore: list.loadingMore,
    loadMore: () => void list.loadMore(),
    refresh: list.refresh,
  }
}

import type { ReactNode } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { ListGroup } from '@/ui/page/ListGroup'
import { NothingToShow } from '@/ui/page/NothingToShow'
import { Skeleton } from '@/ui/page/Skeleton'

/** A list that comes whole, as `useLocalFirstQuery` answers. */
interface WholeList<T> {
  data: readonly T[] | undefined
  isInitialLoading: boolean
  isRefreshing: boolean
  error: unknown
  refresh: (options: { force: boolean }) => unknown
}

/** A list that comes page by page, as `useLocalFirstPagedList` answers. */
interface ListByPages<T> {
  items: readonly T[]
  loading: boolean
  hasFailed: boolean
  failure?: unknown
  refresh: () => unknown
}

interface ListStatesProps<T> {
  query: WholeList<T> | ListByPages<T>
  /** What it says when there is nothing to show: 习惯加载失败 */
  failed: string
  /** What can be seen without a network once the list was opened with one. */
  offline?: string
  /** An `EmptyState` that says what to do next. */
  empty: ReactNode
  /** Blocks in the shape of what comes, where that isn't rows. */
  loading?: ReactNode
  retryLabel?: string
  children: (items: readonly T[]) => ReactNode
}

/** A list, or what stands in its place while it loads, after it failed, without a link, and when there is nothing. */
export function ListStates<T>(props: ListStatesProps<T>) {
  const { query, empty, loading = <LoadingRows />, children, ...texts } = props
  const isOnline = useOnlineStatus()
  const { items, isLoading, hasFailed, failure } = answerOf(query)
  if (items) return items.length ? children(items) : empty
  // What waits for something else has neither loaded nor failed.
  if (isLoading || (isOnline && !hasFailed)) return loading
  return <NothingToShow {...texts} failure={failure} onRetry={() => void query.refresh({ force: true })} />
}

function answerOf<T>(query: WholeList<T> | ListByPages<T>) {
  if ('data' in query) {
    const { data, isInitialLoading, isRefreshing, error: failure } = query
    return { items: data, isLoading: isInitialLoading || isRefreshing, hasFailed: !!failure, failure }
  }
  const { items, loading: isLoading, hasFailed, failure } = query
  // Before its first answer it is empty too.
  return { items: items.length || !(isLoading || hasFailed) ? items : undefined, isLoading, hasFailed, failure }
}

const LoadingRows = () => (
  <div role="status" aria-label="加载中...">
    <ListGroup>
      {['w-2/5', 'w-3/5', 'w-1/2'].map((width) => (
        <div key={width} className="grid min-h-row content-center gap-2 px-4 py-3">
          <Skeleton className={`h-4 ${width}`} />
          <Skeleton className="h-3 w-4/5" />
        </div>
      ))}
    </ListGroup>
  </div>
)

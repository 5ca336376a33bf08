import type { ReactNode } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup } from '@/ui/page/ListGroup'
import { Skeleton } from '@/ui/page/Skeleton'

/** A list that is loaded as a whole, as `useLocalFirstQuery` returns it. */
interface WholeList<T> {
  data: readonly T[] | undefined
  isInitialLoading: boolean
  isRefreshing: boolean
  error: unknown
  refresh: (options: { force: boolean }) => unknown
}

/** A list that is loaded page by page, as `useLocalFirstPagedList` returns it. */
interface ListByPages<T> {
  items: readonly T[]
  loading: boolean
  hasFailed: boolean
  failure?: unknown
  refresh: () => unknown
}

interface ListStatesProps<T> {
  query: WholeList<T> | ListByPages<T>
  /** The text after a failure, for example 习惯加载失败. */
  failed: string
  /**
   * Shown while offline if nothing is cached. It says what users can see offline after they have opened a list online.
   */
  offline?: string
  /** An `EmptyState` that tells the user what to do next. */
  empty: ReactNode
  /** A skeleton, if the content doesn't consist of rows. */
  loading?: ReactNode
  retryLabel?: string
  children: (items: readonly T[]) => ReactNode
}

/** Shows a list, or its loading, failed, offline or empty state. */
export function ListStates<T>(props: ListStatesProps<T>) {
  const { query, empty, loading = <LoadingRows />, children, ...texts } = props
  const isOnline = useOnlineStatus()
  const { items, isLoading, hasFailed, failure } = answerOf(query)
  if (items) return items.length ? children(items) : empty
  // A query with `enabled: false` is neither loading nor failed. While online, it is shown as loading until the page
  // enables it.
  if (isLoading || (isOnline && !hasFailed)) return loading
  return <ContentUnavailable {...texts} failure={failure} onRetry={() => void query.refresh({ force: true })} />
}

function answerOf<T>(query: WholeList<T> | ListByPages<T>) {
  if ('data' in query) {
    const { data, isInitialLoading, isRefreshing, error: failure } = query
    return { items: data, isLoading: isInitialLoading || isRefreshing, hasFailed: !!failure, failure }
  }
  const { items, loading: isLoading, hasFailed, failure } = query
  // `items` is also empty before the first response, when the list must not be shown as empty.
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

import { useState, useSyncExternalStore } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { hasMorePages, PagedList, type PagedListConfig } from './PagedList'

/**
 * One screen's view of a long list. Its description is read once, when the screen opens. When the user returns to it, it
 * asks what is new.
 */
export function useLocalFirstPagedList<T>(config: PagedListConfig<T>) {
  const [list] = useState(() => new PagedList(config))
  const state = useSyncExternalStore(list.subscribe, list.getState)
  useRefreshOnFocus({ active: true, onRefresh: list.catchUp })
  return {
    ...state,
    hasMore: hasMorePages(state),
    offlineExhausted: state.isOffline && !state.items.length,
    loadMore: list.loadMore,
    refresh: list.refresh,
    catchUp: list.catchUp,
    remove: list.remove,
    drop: list.drop,
    /** What the list holds at this moment, for whoever has waited for more. */
    read: list.getState,
  }
}

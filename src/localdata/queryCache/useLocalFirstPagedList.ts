import { useState, useSyncExternalStore } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { hasMorePages, PagedList, type PagedListConfig } from './PagedList'
import { stableQueryKey } from './stableQueryKey'

/**
 * One screen's view of a long list. Its description is read when the screen opens, and when it names another list. When
 * the user returns to it, it asks what is new.
 */
export function useLocalFirstPagedList<T>(config: PagedListConfig<T>) {
  const id = stableQueryKey([config.domain, config.op, config.params ?? {}])
  const [held, setHeld] = useState(() => ({ id, list: new PagedList(config) }))
  let { list } = held
  if (held.id !== id) {
    list = new PagedList(config)
    setHeld({ id, list })
  }
  const state = useSyncExternalStore(list.subscribe, list.getState)
  useRefreshOnFocus({ active: true, onRefresh: list.catchUp })
  return {
    ...state,
    // Without a link the device has shown all that it has.
    hasMore: hasMorePages(state) && !state.isOffline,
    offlineExhausted: state.isOffline && !state.items.length,
    loadMore: list.loadMore,
    refresh: list.refresh,
    catchUp: list.catchUp,
    remove: list.remove,
    drop: list.drop,
    /** What the list holds at this moment, for code that has waited for more. */
    read: list.getState,
  }
}

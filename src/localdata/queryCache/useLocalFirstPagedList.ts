import { useState, useSyncExternalStore } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { MAX_ROWS_IN_RESPONSE, PagedList, type PagedListConfig } from './PagedList'
import { stableQueryKey } from './stableQueryKey'
import { useRefreshAfterChanges } from './useRefreshAfterChanges'

/**
 * Calls `refresh`, which loads the shown rows of a list again, when the user returns and after changes of any records.
 * The list itself follows changes of `namespace`.
 */
export function useListRefresh(rowCount: number, namespace: string, refresh: () => unknown): void {
  useRefreshOnFocus({ active: true, onRefresh: refresh })
  // A longer list would need several requests after each change of other records.
  useRefreshAfterChanges({ active: rowCount <= MAX_ROWS_IN_RESPONSE, namespace, onRefresh: refresh })
}

/**
 * A long list that is loaded page by page. `config` is only read when the screen opens and when it describes another
 * list. When the user returns to the screen, and after changes of any records, the shown items are loaded again.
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
  useListRefresh(state.items.length, config.domain, list.refresh)
  return {
    ...state,
    // `isOffline` means that all cached pages are shown and no others can be loaded.
    hasMore: state.hasMore && !state.isOffline,
    offlineExhausted: state.isOffline && !state.items.length,
    loadMore: list.loadMore,
    refresh: list.refresh,
    remove: list.remove,
    drop: list.drop,
    /** Returns the current state, for code that has awaited `loadMore`. */
    read: list.getState,
  }
}

import { useEffect, useState, useSyncExternalStore } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { getDataOwner } from '../currentUser'
import type { LocalFirstQuery } from './localFirst'
import { LocalFirstView, type LocalFirstQueryState } from './LocalFirstView'
import { stableQueryKey } from './stableQueryKey'
import { useRefreshAfterChanges } from './useRefreshAfterChanges'

/**
 * Shows the cached result of a query at once, and refreshes it if it is stale. With another key or another user it
 * starts without data, so that the records of one day are never shown under another date.
 */
export function useLocalFirstQuery<T>(query: LocalFirstQuery<T>): LocalFirstQueryState<T> {
  const id = [getDataOwner(), query.enabled !== false, stableQueryKey(query.key)].join('\n')
  const [held, setHeld] = useState(() => ({ id, view: new LocalFirstView(query) }))
  let { view } = held
  if (held.id !== id) {
    view = new LocalFirstView(query)
    setHeld({ id, view })
  }
  useEffect(() => view.setQuery(query))
  const mayChange = query.enabled !== false && query.policy?.ttlMs === undefined
  useRefreshOnFocus({ active: mayChange, onRefresh: () => view.getState().refresh() })
  useRefreshAfterChanges({
    active: mayChange && !query.policy?.takesManyRequests,
    namespace: query.key[0],
    onRefresh: view.refreshAfterOthers,
  })
  return useSyncExternalStore(view.subscribe, view.getState)
}

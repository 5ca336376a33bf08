import { useEffect, useState, useSyncExternalStore } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { getDataOwner } from '../currentUser'
import type { LocalFirstQuery } from './localFirst'
import { LocalFirstView, type LocalFirstQueryState } from './LocalFirstView'
import { stableQueryKey } from './stableQueryKey'

/**
 * Shows what the device has of a query at once and refreshes it when it has aged. Another key, or
 * another user, begins anew: the records of the day before never stand under today's date.
 */
export function useLocalFirstQuery<T>(query: LocalFirstQuery<T>): LocalFirstQueryState<T> {
  const id = [getDataOwner(), query.enabled !== false, stableQueryKey(query.key)].join('\n')
  const [held, setHeld] = useState(() => ({ id, view: new LocalFirstView(query) }))
  let { view } = held
  if (held.id !== id) {
    view = new LocalFirstView(query)
    setHeld({ id, view })
  }
  useEffect(() => view.describe(query))
  useRefreshOnFocus({
    active: query.enabled !== false && !!query.policy?.eachVisit,
    onRefresh: () => view.getState().refresh(),
  })
  return useSyncExternalStore(view.subscribe, view.getState)
}

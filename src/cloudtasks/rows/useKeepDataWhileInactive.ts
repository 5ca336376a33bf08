import { useState } from 'react'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'

/**
 * Returns the state of `query`. While the user is on another page or tab, the query is disabled and has no data. Its
 * last state is then returned, because an empty list would lose its scroll position.
 */
export function useKeepDataWhileInactive<T>(
  query: LocalFirstQueryState<T>,
  isActive: boolean,
): LocalFirstQueryState<T> {
  const [last, setLast] = useState(query)
  if (isActive && query !== last) setLast(query)
  return isActive ? query : last
}

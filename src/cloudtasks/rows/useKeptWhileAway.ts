import { useState } from 'react'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'

/**
 * Returns the last state of a query that is disabled while the user is on another page or tab. Without its rows, the
 * list would become shorter and lose its scroll position.
 */
export function useKeptWhileAway<T>(query: LocalFirstQueryState<T>, isActive: boolean): LocalFirstQueryState<T> {
  const [last, setLast] = useState(query)
  if (isActive && query !== last) setLast(query)
  return isActive ? query : last
}

import { useEffect, useEffectEvent, useRef } from 'react'
import { usePageActivity } from './PageActivity'

/** Returning to a page causes several events at once. Only the first one within this time refreshes the page. */
const MIN_INTERVAL_MS = 1000

interface RefreshOptions {
  active: boolean
  onRefresh: () => unknown
}

/** Calls `onRefresh` when the user or the connection is back. Not on mount: the page then loads its data itself. */
export function useRefreshOnFocus({ active, onRefresh }: RefreshOptions): void {
  const { canWork } = usePageActivity()
  const isActive = active && canWork
  const wasActive = useRef(isActive)
  const lastRunAt = useRef(-Infinity)

  const refresh = useEffectEvent(() => {
    const now = Date.now()
    if (now - lastRunAt.current < MIN_INTERVAL_MS) return
    lastRunAt.current = now
    onRefresh()
  })

  useEffect(() => {
    const hasReturned = isActive && !wasActive.current
    wasActive.current = isActive
    if (!isActive) {
      // When the user returns, the page is refreshed even if the last refresh was less than `MIN_INTERVAL_MS` ago.
      lastRunAt.current = -Infinity
      return
    }
    if (hasReturned) refresh()
    const onFocus = () => refresh()
    window.addEventListener('focus', onFocus)
    return () => window.removeEventListener('focus', onFocus)
  }, [isActive])
}

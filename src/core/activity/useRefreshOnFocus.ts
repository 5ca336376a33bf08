import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'wouter'
import { isSameRoute } from '../pages/routePath'
import { usePageActivity } from './PageActivity'

interface RefreshOptions {
  onRefresh: () => unknown
  /** Returning to a page causes several events at once. Only the first one within this time refreshes the page. */
  minIntervalMs?: number
}

/** Calls `onRefresh` when the user or the connection is back. Not on mount: the page then loads its data itself. */
export function useRefreshOnFocus(options: RefreshOptions & { active: boolean }): void {
  const { active, onRefresh, minIntervalMs = 1000 } = options
  const { canWork } = usePageActivity()
  const isActive = active && canWork
  const wasActive = useRef(isActive)
  const lastRunAt = useRef(-Infinity)

  const refresh = useEffectEvent(() => {
    const now = Date.now()
    if (now - lastRunAt.current < minIntervalMs) return
    lastRunAt.current = now
    onRefresh()
  })

  useEffect(() => {
    const hasReturned = isActive && !wasActive.current
    wasActive.current = isActive
    if (!isActive) {
      // When the user returns, the page is refreshed even if the last refresh was less than `minIntervalMs` ago.
      lastRunAt.current = -Infinity
      return
    }
    if (hasReturned) refresh()
    const onFocus = () => refresh()
    window.addEventListener('focus', onFocus)
    return () => window.removeEventListener('focus', onFocus)
  }, [isActive])
}

/**
 * Like `useRefreshOnFocus`, for a page that stays mounted while other routes are shown. Returns whether its own route
 * is shown.
 */
export function useRouteFocusRefresh(options: RefreshOptions & { route: string; segmentActive: boolean }): boolean {
  const { route, segmentActive, onRefresh, minIntervalMs } = options
  const [path] = useLocation()
  const active = segmentActive && isSameRoute(path, route)
  useRefreshOnFocus({ active, onRefresh, minIntervalMs })
  return active
}

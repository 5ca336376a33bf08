import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'wouter'
import { isSameRoute } from '../pages/routePath'
import { usePageActivity } from './PageActivity'

interface RefreshOptions {
  onRefresh: () => unknown
  /** Returning to a page raises several signs at once; one refresh answers them all. */
  minIntervalMs?: number
}

/** Refreshes when the user or the link comes back to the page, not when it mounts: it loads its data itself. */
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
      // What was asked before the link or the user left again answers no later return.
      lastRunAt.current = -Infinity
      return
    }
    if (hasReturned) refresh()
    const onFocus = () => refresh()
    window.addEventListener('focus', onFocus)
    return () => window.removeEventListener('focus', onFocus)
  }, [isActive])
}

/** As `useRefreshOnFocus`, for a page that stays mounted under its route. Answers whether it is the one shown. */
export function useRouteFocusRefresh(options: RefreshOptions & { route: string; segmentActive: boolean }): boolean {
  const { route, segmentActive, onRefresh, minIntervalMs } = options
  const [path] = useLocation()
  const active = segmentActive && isSameRoute(path, route)
  useRefreshOnFocus({ active, onRefresh, minIntervalMs })
  return active
}

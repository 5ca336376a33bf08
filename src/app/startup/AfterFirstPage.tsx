import { useEffect, useState, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'

const LONGEST_MS = 5_000

/**
 * What can wait until the home page stands. On a slow phone everything that is fetched or worked out beside it makes the
 * user wait longer for the place to write.
 */
export function AfterFirstPage({ children }: { children: ReactNode }) {
  const isHome = normalizeRoutePath(useLocation()[0]) === '/'
  const isContentReady = useLaunchReadyStore(({ contentReady }) => contentReady)
  const [mayStart, setMayStart] = useState(false)
  if (!mayStart && (isContentReady || !isHome)) setMayStart(true)
  useEffect(() => {
    const timer = setTimeout(() => setMayStart(true), LONGEST_MS)
    return () => clearTimeout(timer)
  }, [])
  return mayStart && children
}

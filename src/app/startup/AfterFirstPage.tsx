import { useEffect, useState, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { useLaunchReadyStore } from '@/shell/launch/launchReadyStore'

const MAX_WAIT_MS = 5_000

/**
 * Delays its children until the home page is ready. On a slow phone, everything that is loaded or calculated at the
 * same time makes the user wait longer for the composer.
 */
export function AfterFirstPage({ children }: { children: ReactNode }) {
  const isHome = normalizeRoutePath(useLocation()[0]) === '/'
  const isContentReady = useLaunchReadyStore(({ contentReady }) => contentReady)
  const [mayStart, setMayStart] = useState(false)
  if (!mayStart && (isContentReady || !isHome)) setMayStart(true)
  useEffect(() => {
    const timer = setTimeout(() => setMayStart(true), MAX_WAIT_MS)
    return () => clearTimeout(timer)
  }, [])
  return mayStart && children
}

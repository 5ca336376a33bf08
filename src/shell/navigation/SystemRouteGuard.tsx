import { useEffect, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import { starSegmentHref } from '@/core/pages/pageSegments'

/** Around the growth-system pages: in a build without them, old links lead to the star map. */
export function SystemRouteGuard({ children }: { children: ReactNode }) {
  useEffect(() => {
    if (!SYSTEM_FEATURE_ENABLED) appRouter.replace(starSegmentHref('domain'))
  }, [])
  return SYSTEM_FEATURE_ENABLED ? children : null
}

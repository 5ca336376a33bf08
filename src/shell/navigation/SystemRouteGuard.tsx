import { useEffect, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { SKILLS_FEATURE_ENABLED, SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import { starSegmentHref } from '@/core/pages/pageSegments'

/** Around pages that a build may leave out: then old links lead to the star map. */
function createFlagGuard(isBuilt: boolean) {
  return function FlagGuard({ children }: { children: ReactNode }) {
    useEffect(() => {
      if (!isBuilt) appRouter.replace(starSegmentHref('domain'))
    }, [])
    return isBuilt ? children : null
  }
}

export const SystemRouteGuard = createFlagGuard(SYSTEM_FEATURE_ENABLED)
export const SkillsRouteGuard = createFlagGuard(SKILLS_FEATURE_ENABLED)

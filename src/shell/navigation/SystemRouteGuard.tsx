import { useEffect, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { SKILLS_FEATURE_ENABLED, SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import { starSegmentHref } from '@/core/pages/pageSegments'

/** Creates a guard for pages that a build can leave out. Old links to them are redirected to the star map. */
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

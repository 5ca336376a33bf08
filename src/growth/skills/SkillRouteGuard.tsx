import { Suspense, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { PageSpinner } from '@/shell/frame/PersistentTabLayout'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

export interface SkillRouteGuardProps {
  /** Otherwise the one that the current address needs. */
  skillId?: string
  /** It stands below the header of its page. */
  isSegment?: boolean
  children: ReactNode
}

/** Where a lock may stand. Which skill opens it, the lock itself finds. */
export const MAY_BE_LOCKED =
  /^\/(p|habits|finance|white-noise|daily-digest|scheduled-tasks|map|workout|health|mindfulness)(\/|$)/

/** This file loads with every page, the lock itself only where there may be one. Without its code all is open. */
const SkillLock = lazyOrElse<SkillRouteGuardProps>(
  async () => (await import('./SkillLock')).SkillLock,
  ({ children }) => children,
)

/** Around what a skill opens. */
export function SkillRouteGuard({ skillId, isSegment, children }: SkillRouteGuardProps) {
  const [path] = useLocation()
  if (!skillId && !MAY_BE_LOCKED.test(path)) return children
  return (
    <Suspense fallback={<PageSpinner />}>
      <SkillLock skillId={skillId} isSegment={isSegment}>
        {children}
      </SkillLock>
    </Suspense>
  )
}

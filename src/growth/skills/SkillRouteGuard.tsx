import { Suspense, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { PageSpinner } from '@/shell/frame/PersistentTabLayout'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

export interface SkillRouteGuardProps {
  /** The required skill. By default the one that the current address needs. */
  skillId?: string
  /** True for the content of a tab, which is shown below its page's header. */
  isSegment?: boolean
  children: ReactNode
}

/** The addresses that may be locked, except for main pages: these use `withSkillLock`. */
export const MAY_BE_LOCKED =
  /^\/(p|habits|finance|white-noise|daily-digest|scheduled-tasks|map|workout|health|mindfulness)(\/|$)/

/**
 * `SkillLock` is only loaded where it may be needed, because this file is part of every page. If loading fails, nothing
 * is locked.
 */
const SkillLock = lazyWithFallback<SkillRouteGuardProps>(
  async () => (await import('./SkillLock')).SkillLock,
  ({ children }) => children,
)

/** Wraps content that requires a skill. */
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

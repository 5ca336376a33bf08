import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { Spinner } from '@/ui/page/Spinner'
import { skillOfPath } from './skillOfPath'
import type { SkillRouteGuardProps } from './SkillRouteGuard'
import { useSkills } from './useSkills'

const SkillUnlockScreen = lazyWithFallback(async () => (await import('./SkillUnlockScreen')).SkillUnlockScreen)

/** Shows the unlock screen if the user lacks the required skill. If the skills can't be loaded, nothing is locked. */
export function SkillLock({ skillId, isSegment, children }: SkillRouteGuardProps) {
  const [path] = useLocation()
  const needed = skillId ?? skillOfPath(path)
  const { isAuthenticated, isLoading } = useAuth()
  const { skills, loaded, failed } = useSkills()
  if (!needed || isLoading || !isAuthenticated || failed) return children
  if (!loaded)
    return (
      <div className="grid h-full min-h-64 place-content-center justify-items-center gap-3 text-sm text-muted-foreground">
        <Spinner />
        正在检查技能状态…
      </div>
    )
  const locked = skills.find(({ id, unlocked }) => id === needed && !unlocked)
  return locked ? <SkillUnlockScreen skill={locked} isSegment={isSegment} /> : children
}

import { Suspense, type ReactNode } from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { lazyOrElse } from '@/ui/page/lazyOrElse'
import { Spinner } from '@/ui/page/Spinner'
import { skillOfPath } from './skillOfPath'
import { useSkills } from './useSkills'

/** This file loads with every page, the screen only where something is locked. */
const SkillUnlockScreen = lazyOrElse(async () => (await import('./SkillUnlockScreen')).SkillUnlockScreen)

interface SkillRouteGuardProps {
  /** Otherwise the one that the current address needs. */
  skillId?: string
  children: ReactNode
}

/** Around what a skill opens. Whoever can't know whether it is locked lets people in. */
export function SkillRouteGuard({ skillId, children }: SkillRouteGuardProps) {
  const [path] = useLocation()
  const needed = skillId ?? skillOfPath(path)
  return needed ? <Locked skillId={needed}>{children}</Locked> : children
}

function Locked({ skillId, children }: Required<SkillRouteGuardProps>) {
  const { isAuthenticated, isLoading } = useAuth()
  const { skills, loaded, failed } = useSkills()
  if (isLoading || !isAuthenticated || failed) return children
  if (!loaded)
    return (
      <div className="grid h-full min-h-64 place-content-center justify-items-center gap-3 text-sm text-muted-foreground">
        <Spinner />
        正在检查技能状态…
      </div>
    )
  const skill = skills.find(({ id, unlocked }) => id === skillId && !unlocked)
  return skill ? (
    <Suspense>
      <SkillUnlockScreen skill={skill} />
    </Suspense>
  ) : (
    children
  )
}

import { useEffect } from 'react'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { useSkills } from './useSkills'

/** Tells the sidebar beside which entries a lock stands. */
export function SkillLocksHost() {
  const { skills } = useSkills()
  useEffect(() => {
    const lockedSkills = skills.flatMap(({ id, unlocked }) => (unlocked ? [] : [id]))
    useSidebarSources.setState({ lockedSkills })
    return () => useSidebarSources.setState({ lockedSkills: [] })
  }, [skills])
  return null
}

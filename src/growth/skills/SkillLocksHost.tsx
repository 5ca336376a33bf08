import { useEffect } from 'react'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { useSkills } from './useSkills'

/** Tells the sidebar beside which entries a lock stands. */
export function SkillLocksHost() {
  const { skills, refresh } = useSkills()
  useEffect(() => {
    const lockedSkills = skills.flatMap(({ id, unlocked }) => (unlocked ? [] : [id]))
    useSidebarSources.setState({ lockedSkills })
    return () => useSidebarSources.setState({ lockedSkills: [] })
  }, [skills])
  // Whatever brings growth brings the locks nearer to their end.
  useEffect(
    () =>
      subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
        if (namespace === 'system' && haveRecordsChanged) void refresh()
      }),
    [refresh],
  )
  return null
}

import { useEffect } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { useSkills } from './useSkills'
import { useSkillsStore } from './useSkillsStore'

/** What is on its way may be older than the growth. */
async function renew() {
  await useSkillsStore.getState().fetchSkills()
  await useSkillsStore.getState().fetchSkills(true)
}

/** Tells the sidebar beside which entries a lock stands. */
export function SkillLocksHost() {
  const { skills } = useSkills()
  useEffect(() => {
    const lockedSkills = skills.flatMap(({ id, unlocked }) => (unlocked ? [] : [id]))
    useSidebarSources.setState({ lockedSkills })
    return () => useSidebarSources.setState({ lockedSkills: [] })
  }, [skills])
  // Whatever brings growth brings the locks nearer to their end.
  useEffect(
    () =>
      subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
        if (namespace === 'system' && haveRecordsChanged) void renew()
      }),
    [],
  )
  useRefreshOnFocus({ active: true, onRefresh: renew })
  return null
}

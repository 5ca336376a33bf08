import { useEffect } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { useSidebarSources } from '@/shell/navigation/sidebarSources'
import { useSkills } from './useSkills'
import { useSkillsStore } from './useSkillsStore'

/** Reloads the skills after a change. A running request may still return the old ones, so a new request follows. */
async function renew() {
  await useSkillsStore.getState().fetchSkills()
  await useSkillsStore.getState().fetchSkills(true)
}

/** Tells the sidebar which entries are locked. */
export function SkillLocksHost() {
  const { skills } = useSkills()
  useEffect(() => {
    const lockedSkills = skills.flatMap(({ id, unlocked }) => (unlocked ? [] : [id]))
    useSidebarSources.setState({ lockedSkills })
    return () => useSidebarSources.setState({ lockedSkills: [] })
  }, [skills])
  // Every change in the growth system may unlock a skill.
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

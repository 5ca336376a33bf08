import { useEffect } from 'react'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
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
  // Every change may earn the user growth, which unlocks skills.
  useRefreshAfterChanges({ active: true, onRefresh: renew })
  useRefreshOnFocus({ active: true, onRefresh: renew })
  return null
}

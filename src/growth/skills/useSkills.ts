import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useSkillsStore } from './useSkillsStore'

const refresh = () => useSkillsStore.getState().fetchSkills(true)

/** The skills of the signed-in user. Loads them on first use. */
export function useSkills() {
  const { isAuthenticated } = useAuth()
  useEffect(() => {
    if (isAuthenticated) void useSkillsStore.getState().fetchSkills()
  }, [isAuthenticated])
  return {
    currentGrowth: useSkillsStore((store) => store.currentGrowth),
    skills: useSkillsStore((store) => store.skills),
    loaded: useSkillsStore((store) => store.loaded),
    loading: useSkillsStore((store) => store.loading),
    failed: useSkillsStore((store) => store.failed),
    isLocked: useSkillsStore((store) => store.isLocked),
    refresh,
  }
}

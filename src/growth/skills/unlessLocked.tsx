import type { ComponentType } from 'react'
import { useSkillsStore } from './useSkillsStore'

/** For a button beside a locked segment: it has nothing to act on. */
export const unlessLocked = (skillId: string, Action: ComponentType): ComponentType =>
  function ActionOfSkill() {
    return useSkillsStore(({ isLocked, failed }) => isLocked(skillId) && !failed) ? null : <Action />
  }

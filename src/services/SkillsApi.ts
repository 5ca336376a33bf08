import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'

/** A part of the app that the user can unlock with enough growth points. */
export interface SkillRecord {
  id: string
  name: string
  /** An emoji. */
  icon: string
  tagline: string
  description: string
  /** A complete URL, or a path within the app's static files. */
  videoUrl?: string
  posterUrl?: string
  /** The page on which the skill is used. */
  route: string
  unlocked: boolean
  /** 0 to 1. At 1 the user has the required growth points. */
  progress: number
  currentGrowth: number
  requiredGrowth: number
  remainingGrowth: number
}

export interface SkillList {
  currentGrowth: number
  starCoins: number
  skills: SkillRecord[]
}

export const SkillsApi = {
  list: () => apiClient.get<SkillList>('/system/skills'),
  unlock: async (id: string) => sets.post(`/system/skills/${pathSegment(id)}/unlock`, {}),
}

import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'

/** A part of the app that opens as the user grows. */
export interface SkillRecord {
  id: string
  name: string
  /** An emoji. */
  icon: string
  tagline: string
  description: string
  /** A whole address, or a path within the app's static files. */
  videoUrl?: string
  posterUrl?: string
  /** Where it is used. */
  route: string
  unlocked: boolean
  /** 1 when the requirement is reached. */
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

import { apiClient } from '@/core/http/apiClient'

/** Instructions under a name, which the assistant follows when they are chosen for a turn. */
export interface SkillPack {
  slug: string
  name: string
  description?: string
  whenToUse?: string
  /** Only the user's own can be switched off. */
  enabled?: boolean
}

export const UserSkillsApi = {
  list: () => apiClient.get<SkillPack[]>('/user-skills'),
  listOfficial: () => apiClient.get<SkillPack[]>('/user-skills/official'),
}

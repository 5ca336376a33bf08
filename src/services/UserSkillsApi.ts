import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

/** Named instructions that the assistant follows when the user selects them for a message. */
export interface SkillPack {
  slug: string
  name: string
  description?: string
  whenToUse?: string
  /** Only the user's own skills can be switched off. */
  enabled?: boolean
  version?: string
}

export interface UserSkill extends SkillPack {
  id: string
  resourceCount?: number
}

export interface SkillFields {
  name: string
  description: string
  whenToUse: string
  /** The instructions without the header, which contains the other fields. */
  body: string
}

const pathOf = (id: string) => `/user-skills/${pathSegment(id)}`

export const UserSkillsApi = {
  list: () => apiClient.get<UserSkill[]>('/user-skills'),
  listOfficial: () => apiClient.get<SkillPack[]>('/user-skills/official'),
  /** The complete text of a skill: header and instructions. */
  preview: async (id: string) => apiClient.get<{ content?: string }>(`${pathOf(id)}/preview`),
  update: async (id: string, changes: Partial<SkillFields> | { enabled: boolean }) =>
    refreshAfterUpdate(sets.patch<UserSkill>(pathOf(id), changes), 'skill-packs', id),
  remove: async (id: string) => refreshAfterDelete(deleteOnce(pathOf(id)), 'skill-packs', id),
}

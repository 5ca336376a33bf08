import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'
import { changingOne, removing } from '@/localdata/queryCache/takeOutOfCopies'

/** Instructions under a name, which the assistant follows when they are chosen for a turn. */
export interface SkillPack {
  slug: string
  name: string
  description?: string
  whenToUse?: string
  /** Only the user's own can be switched off. */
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
  /** Without the head that stands before it in the whole text. */
  body: string
}

const pathOf = (id: string) => `/user-skills/${pathSegment(id)}`

export const UserSkillsApi = {
  list: () => apiClient.get<UserSkill[]>('/user-skills'),
  listOfficial: () => apiClient.get<SkillPack[]>('/user-skills/official'),
  /** The whole text with its head. */
  preview: async (id: string) => apiClient.get<{ content?: string }>(`${pathOf(id)}/preview`),
  update: async (id: string, changes: Partial<SkillFields> | { enabled: boolean }) =>
    changingOne(sets.patch<UserSkill>(pathOf(id), changes), 'skill-packs', id),
  remove: async (id: string) => removing(deleteOnce(pathOf(id)), 'skill-packs', id),
}

import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import type { ServerTag } from '@/localdata/repositories/TagRepository'

export type Tag = ServerTag

interface TagInput {
  /** Sent again with the same one, a tag is made only once. */
  clientId?: string
  name: string
  color?: string | null
}

export const TagsApi = {
  getAll: () => apiClient.get<Tag[]>('/tags'),
  getById: async (id: string) => apiClient.get<Tag>(`/tags/${pathSegment(id)}`),
  create: (tag: TagInput) => apiClient.post<Tag>('/tags', tag),
  update: async (id: string, tag: Partial<TagInput>) => apiClient.put<Tag>(`/tags/${pathSegment(id)}`, tag),
  delete: async (id: string) => apiClient.delete(`/tags/${pathSegment(id)}`),
  suggest: <T>(content: string) => apiClient.post<T>('/tags/suggest', { content }),
  merge: <T>(sourceTagId: string, targetTagId: string) =>
    apiClient.post<T>('/tags/merge', { sourceTagId, targetTagId }),
}

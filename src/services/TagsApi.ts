import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { queries, queued, creates, sets } from '@/core/http/writes'
import type { ServerTag } from '@/localdata/repositories/TagRepository'

export type Tag = ServerTag

interface TagInput {
  /** A repeated request with the same `clientId` creates no second tag. */
  clientId?: string
  name: string
  color?: string | null
}

export const TagsApi = {
  getAll: () => apiClient.get<Tag[]>('/tags'),
  getById: async (id: string) => apiClient.get<Tag>(`/tags/${pathSegment(id)}`),
  create: (tag: TagInput) => creates.post<Tag>('/tags', tag),
  update: async (id: string, tag: Partial<TagInput>) => queued.put<Tag>(`/tags/${pathSegment(id)}`, tag),
  delete: async (id: string) => queued.delete(`/tags/${pathSegment(id)}`),
  suggest: <T>(content: string) => queries.post<T>('/tags/suggest', { content }),
  merge: <T>(sourceTagId: string, targetTagId: string) => sets.post<T>('/tags/merge', { sourceTagId, targetTagId }),
}

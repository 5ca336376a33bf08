import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

export const MEMORY_CATEGORIES = ['fact', 'preference', 'plan', 'relation'] as const

export const MEMORY_CATEGORY_LABELS: Record<string, string> = {
  fact: '事实',
  preference: '偏好',
  plan: '计划',
  relation: '关系',
  other: '其他',
}

export const MEMORY_SOURCE_LABELS: Record<string, string> = {
  manual: '手动添加',
  chat: '来自对话',
  remote_job: '来自云任务',
  diary: '来自日记',
}

export type AiMemoryKind = (typeof MEMORY_CATEGORIES)[number] | 'other'

export interface AiMemory {
  id: string
  /** Markdown. */
  content: string
  kind: AiMemoryKind
  /** The assistant gets a pinned memory with every message, others only with messages that they match. */
  pinned: boolean
  importance: number
  source: string
  updatedAt: string
}

export type AiMemoryInput = Pick<AiMemory, 'content' | 'kind' | 'pinned'> & {
  /** A repeated request with the same `clientId` creates no second memory. */
  clientId?: string
}

/** The assistant's long-term memories of the user. */
export const memoriesApi = {
  list: () => apiClient.get<AiMemory[]>('/ai/memories'),
  create: (memory: AiMemoryInput) => refreshAfter(creates.post<AiMemory>('/ai/memories', memory), 'memories'),
  update: async (id: string, changes: Partial<AiMemoryInput>) =>
    refreshAfterUpdate(sets.patch<AiMemory>(`/ai/memories/${pathSegment(id)}`, changes), 'memories', id),
  remove: async (id: string) => refreshAfterDelete(deleteOnce(`/ai/memories/${pathSegment(id)}`), 'memories', id),
}

import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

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

type Body = Record<string, unknown>

/** What the assistant remembers of the user for good. */
export const memoriesApi = {
  list: <T>() => apiClient.get<T>('/ai/memories'),
  create: <T>(memory: Body) => apiClient.post<T>('/ai/memories', memory),
  update: <T>(id: string, changes: Body) => apiClient.patch<T>(`/ai/memories/${pathSegment(id)}`, changes),
  remove: (id: string) => apiClient.delete<unknown>(`/ai/memories/${pathSegment(id)}`),
}

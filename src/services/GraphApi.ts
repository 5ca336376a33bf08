import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

type Body = Record<string, unknown>

const node = (id: string): string => `/graph/nodes/${pathSegment(id)}`
const relation = (id: string): string => `/graph/relations/${pathSegment(id)}`

/** The people, places, interests and events of the user's life, and how they hang together. */
export const GraphApi = {
  getOverview: <T>() => apiClient.get<T>('/graph/overview'),
  getVisualization: <T>() => apiClient.get<T>('/graph/visualization'),
  getNodes: <T>(filter?: Body) => apiClient.get<T>('/graph/nodes', filter),
  getNode: <T>(id: string) => apiClient.get<T>(node(id)),
  getSubgraph: <T>(id: string, depth = 2) => apiClient.get<T>(`${node(id)}/subgraph`, { depth }),
  createNode: <T>(body: Body) => apiClient.post<T>('/graph/nodes', body),
  updateNode: <T>(id: string, body: Body) => apiClient.put<T>(node(id), body),
  deleteNode: (id: string) => apiClient.delete<unknown>(node(id)),
  createRelation: <T>(body: Body) => apiClient.post<T>('/graph/relations', body),
  updateRelation: <T>(id: string, body: Body) => apiClient.put<T>(relation(id), body),
  deleteRelation: (id: string) => apiClient.delete<unknown>(relation(id)),
  getProfileSummary: <T>() => apiClient.get<T>('/graph/profile-summary'),
  getRelevantNodes: <T>(query: string, limit?: number) => apiClient.get<T>('/graph/relevant', { query, limit }),
  getUserInfo: <T>() => apiClient.get<T>('/graph/user-info'),
  updateUserInfo: <T>(info: Body) => apiClient.put<T>('/graph/user-info', info),
  extractFromText: <T>(content: string, sourceType: string, sourceId: string) =>
    apiClient.post<T>('/graph/extract', { content, sourceType, sourceId }),
  mergeSimilarNodes: <T>() => apiClient.post<T>('/graph/merge-similar'),
  getPath: <T>(from: string, to: string) => apiClient.get<T>('/graph/path', { from, to }),
  getInsights: <T>() => apiClient.get<T>('/graph/insights'),
  getTimeline: <T>() => apiClient.get<T>('/graph/timeline'),
  getGrowthSummary: <T>() => apiClient.get<T>('/graph/growth-summary'),
}

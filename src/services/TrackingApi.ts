import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

export interface TabBadges {
  asOf: string
  tabs: Record<string, unknown>
  segments: Record<string, unknown>
}

export interface AssistantNotifications<Item = Record<string, unknown>> {
  unreadCount: number
  items: Item[]
  seenAt?: string | null
  asOf?: string
}

const suggestion = (id: string): string => `/tracking/suggestions/${pathSegment(id)}`
const decision = (id: string): string => `/tracking/decisions/${pathSegment(id)}`

/** What the steward does of its own accord: suggestions, decisions, briefings, notices. */
export const TrackingApi = {
  getOverview: <T>() => apiClient.get<T>('/tracking/overview'),
  getBriefings: <T>(date?: string) => apiClient.get<T>('/tracking/briefings', { date: date || undefined }),
  listSuggestions: <T>() => apiClient.get<T>('/tracking/suggestions'),
  confirmSuggestion: <T>(id: string) => apiClient.post<T>(`${suggestion(id)}/confirm`, {}),
  dismissSuggestion: <T>(id: string) => apiClient.post<T>(`${suggestion(id)}/dismiss`, {}),
  chooseDecision: <T>(id: string, optionId: string) => apiClient.post<T>(`${decision(id)}/choose`, { optionId }),
  undoDecision: <T>(id: string) => apiClient.post<T>(`${decision(id)}/undo`),
  getInbox: <T>() => apiClient.get<T>('/tracking/inbox'),
  markProactiveClicked: (id: string) => apiClient.post<unknown>(`/tracking/proactive/${pathSegment(id)}/clicked`),
  getTabBadges: () => apiClient.get<TabBadges>('/tracking/tab-badges'),
  markBadgeSeen: (key: string, seenAt?: string) =>
    apiClient.post<unknown>('/tracking/badge-seen', { key, ...(seenAt && { seenAt }) }),
  getUnreadNotifications: <Item>(limit = 20) =>
    apiClient.get<AssistantNotifications<Item>>('/tracking/notifications', { limit }),
  markNotificationSeen: (key: string) => apiClient.post<unknown>('/tracking/notification-seen', { key }),
  listProactive: <T>(paging: { page?: number; pageSize?: number } = {}) =>
    apiClient.get<T>('/tracking/proactive', paging),
}

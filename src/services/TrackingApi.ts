import { apiClient } from '@/core/http/apiClient'
import { ignoreNotFound } from '@/core/http/ApiError'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { queued, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import type { UnreadNotificationItem } from './notices/unreadNotifications'

interface TabBadge {
  latestAt?: string | null
  unviewedJobs?: number
}

export interface TabBadges {
  asOf: string
  tabs: Record<string, TabBadge>
  /** Each key names a tab and one of its segments, for example "memory:diary". */
  segments: Record<string, TabBadge>
}

export interface AssistantNotifications<Item = UnreadNotificationItem> {
  unreadCount: number
  items: Item[]
  seenAt?: string | null
  asOf?: string
}

export interface AssistantBriefing {
  id: string
  /** "morning_greeting", "evening_review", "daily_digest" and others. */
  type: string
  /** Markdown. */
  content: string
  sentAt: string
  cardType?: string
  cardEntityId?: string
}

/** A scheduled task that the assistant suggests. */
export interface TrackingSuggestion {
  id: string
  title?: string
  reason: string
  /** Without `scheduleText`, the task is for one day ("once") or for every day. */
  suggestion?: { title: string; frequency: string; time: string; scheduleText?: string }
}

interface ScheduledTask {
  title: string
  scheduleText?: string
}

export interface ProactiveDecision {
  id: string
  whyNow?: string
  chosenOptionId?: string
  options?: { id: string; label: string; reason: string; impact?: string; recommended?: boolean }[]
}

export interface ProactiveInbox {
  decisions: ProactiveDecision[]
  episode: { followUpUsed: boolean } | null
}

export interface DecisionExecution {
  message: string
  undoable?: boolean
  /** A path in the app. */
  deepLink?: string
  status?: string
}

const suggestion = (id: string): string => `/tracking/suggestions/${pathSegment(id)}`
const decision = (id: string): string => `/tracking/decisions/${pathSegment(id)}`

/** What the assistant does without being asked: suggestions, decisions, briefings, notices. */
export const TrackingApi = {
  getOverview: () => apiClient.get('/tracking/overview'),
  getBriefings: (date?: string) =>
    apiClient.get<AssistantBriefing[]>('/tracking/briefings', { date: date || undefined }),

  listSuggestions: () => apiClient.get<TrackingSuggestion[]>('/tracking/suggestions'),
  confirmSuggestion: async (id: string, findTask: () => Promise<ScheduledTask | undefined>) =>
    refreshAfter(
      writeOnce(() => apiClient.post<ScheduledTask>(`${suggestion(id)}/confirm`, {}), findTask),
      'scheduled-tasks',
    ),
  dismissSuggestion: async (id: string) => sets.post(`${suggestion(id)}/dismiss`, {}).catch(ignoreNotFound),

  getInbox: () => apiClient.get<ProactiveInbox>('/tracking/inbox'),
  /** The chosen option may move or create todos. A repeated request changes nothing more. */
  chooseDecision: async (id: string, optionId: string) =>
    refreshAfter(sets.post<{ execution?: DecisionExecution }>(`${decision(id)}/choose`, { optionId }), 'todos'),
  undoDecision: async (id: string) => refreshAfter(sets.post<{ message: string }>(`${decision(id)}/undo`), 'todos'),

  listProactive: (paging: { page?: number; pageSize?: number } = {}) => apiClient.get('/tracking/proactive', paging),
  markProactiveClicked: async (id: string) => queued.post(`/tracking/proactive/${pathSegment(id)}/clicked`),

  getTabBadges: () => apiClient.get<TabBadges>('/tracking/tab-badges'),
  markBadgeSeen: (key: string, seenAt?: string) =>
    queued.post('/tracking/badge-seen', { key, ...(seenAt && { seenAt }) }),
  getUnreadNotifications: <Item = UnreadNotificationItem>(limit = 20) =>
    apiClient.get<AssistantNotifications<Item>>('/tracking/notifications', { limit }),
  markNotificationSeen: (key: string) => queued.post('/tracking/notification-seen', { key }),
}

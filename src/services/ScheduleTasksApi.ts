import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

export interface ScheduleTask {
  id: string
  title: string
  enabled: boolean
  /** "event": something that happens starts it, not the clock. */
  triggerType: string
  /** The schedule in words. */
  scheduleText: string
  nextRunAt?: string | null
}

const at = (id: string): string => `/schedule-tasks/${pathSegment(id)}`

/** What the steward does by the clock. */
export const ScheduleTasksApi = {
  get: async (id: string) => apiClient.get<ScheduleTask>(at(id)),
}

import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { creates, sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

/** When a task runs: at fixed times, or after an event. */
export interface TaskSchedule {
  /** "event" for a task that is started by an event. */
  triggerType?: string
  frequency?: string
  /** HH:mm */
  time?: string
  /** 0 is Sunday. */
  daysOfWeek?: number[]
  dayOfMonth?: number
  /** Without months, the task runs every month. */
  months?: number[]
  triggerConfig?: { eventType: string; cooldownMinutes: number }
}

export interface ScheduleTask extends TaskSchedule {
  id: string
  title: string
  /** The request to the assistant for each run. */
  requirement?: string
  enabled: boolean
  /** The schedule in words. */
  scheduleText: string
  nextRunAt?: string | null
  lastRunAt?: string | null
  /** "success", "failed" or "skipped". */
  lastRunStatus?: string | null
  runCount?: number
  /** "project_conversation" for a task that works in a project. */
  targetType?: string
}

export interface ScheduleTaskRun {
  id: string
  status: string
  createdAt: string
  content?: string | null
  error?: string | null
}

interface ScheduleTaskList {
  tasks: ScheduleTask[]
  /** How many more tasks the user may create. */
  remainingSlots: number
}

export type ScheduleTaskRequest = TaskSchedule & { title: string; requirement: string }

export const SCHEDULE_TASKS = 'scheduled-tasks'
const PATH = '/schedule-tasks'
const at = (id: string): string => `${PATH}/${pathSegment(id)}`

/** Scheduled tasks: the assistant runs them at fixed times, or after an event. */
export const ScheduleTasksApi = {
  list: () => apiClient.get<ScheduleTaskList>(PATH),
  get: async (id: string) => apiClient.get<ScheduleTask>(at(id)),
  /** A repeated request with the same `clientId` creates no second task. */
  create: async (task: ScheduleTaskRequest & { clientId?: string }) =>
    refreshAfter(creates.post<ScheduleTask>(PATH, task), SCHEDULE_TASKS),
  update: async (id: string, changes: Partial<ScheduleTaskRequest> & { enabled?: boolean }) =>
    refreshAfterUpdate(sets.patch<ScheduleTask>(at(id), changes), SCHEDULE_TASKS, id),
  remove: async (id: string) => refreshAfterDelete(deleteOnce(at(id)), SCHEDULE_TASKS, id),
  getRuns: async (id: string) => apiClient.get<ScheduleTaskRun[]>(`${at(id)}/runs`),
}

import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import type { JobStatus } from './remoteJobStatus'

/** What a task has sent out into the internet, and how much it may. */
export interface JobEgress {
  blocked?: boolean
  bytesOut?: number
  softLimitBytes?: number
  hardLimitBytes?: number
}

/** One request that an agent carries out on the user's cloud PC. Times are ISO texts. */
export interface RemoteJob {
  id: string
  title: string
  status: JobStatus
  /** Why it failed or paused. */
  error?: string | null
  /** What the agent is doing, in words. */
  currentStep?: string | null
  /** A percentage. */
  progress?: number | null
  egress?: JobEgress | null
  createdAt: string
  updatedAt?: string | null
  completedAt?: string | null
  /** When the user last opened it, on any device. */
  lastSeenAt?: string | null
}

export interface RemoteJobListQuery {
  /** One or more, joined by commas. */
  status?: string
  /** Archived tasks only; else none of them. */
  archived?: boolean
  q?: string
  withCounts?: boolean
  limit?: number
  /** The last changed first. */
  sort?: 'updated'
  cursor?: string
  projectId?: string
}

export interface RemoteJobListPage {
  jobs: RemoteJob[]
  nextCursor?: string | null
}

/** A task with all its rounds: whoever adds a wish to it starts another. */
export interface RemoteJobThread {
  root: RemoteJob
  latest: RemoteJob
}

/** Cloud tasks live on the server alone. */
export const RemoteJobsApi = {
  list: ({ status, archived, q, withCounts, limit, sort, cursor, projectId }: RemoteJobListQuery = {}) =>
    apiClient.get<RemoteJobListPage>('/remote-jobs', {
      status: status || undefined,
      archived: archived ? 1 : undefined,
      q: q || undefined,
      withCounts: withCounts ? 1 : undefined,
      limit: limit || undefined,
      sort,
      cursor: cursor || undefined,
      projectId: projectId || undefined,
    }),

  getThread: async (id: string) => apiClient.get<RemoteJobThread>(`/remote-jobs/${pathSegment(id)}/thread`),
}

import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { changing, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'
import { notifyBackgroundWorkChanged } from './backgroundWorkEvents'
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
  /** What it has cost so far. */
  creditsCharged?: number | null
  pinned?: boolean
  projectName?: string | null
  createdAt: string
  updatedAt?: string | null
  startedAt?: string | null
  completedAt?: string | null
  archivedAt?: string | null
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
  /** How many of the user's tasks run and wait, whatever was asked for. */
  concurrency?: { running: number; queued: number } | null
  counts?: JobCounts | null
  archivedCount?: number
}

export interface JobCounts {
  total: number
  byStatus: Partial<Record<string, number>>
}

export interface NewRemoteJob {
  title: string
  prompt: string
  attachments?: readonly { fileId: string; type: string; name: string; mimeType: string }[]
  /** The conversation in which it was composed. What stands there moves into the task's own. */
  draftSessionId: string
  skipUserMessage: boolean
  projectId?: string
  /** Without them the task takes the user's defaults. */
  permissions?: object
  /** The same request sent again is the same task. */
  idempotencyKey: string
}

/** A task with all its rounds: whoever adds a wish to it starts another. */
export interface RemoteJobThread {
  /** The first request. */
  prompt?: string | null
  root: RemoteJob
  latest: RemoteJob
}

const NAMESPACE = 'remote-job'
const pathOf = (id: string) => `/remote-jobs/${pathSegment(id)}`

/** The task is gone from every list in which it stands, before the server is asked for the new ones. */
async function leaving(id: string, write: Promise<unknown>): Promise<void> {
  await write
  await takeOutOfCopies(NAMESPACE, [id])
  recordsChanged(NAMESPACE)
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

  getThread: async (id: string) => apiClient.get<RemoteJobThread>(`${pathOf(id)}/thread`),

  async create(job: NewRemoteJob) {
    const answer = await changing(
      apiClient.post<{ job: { id: string }; reused?: boolean }>('/remote-jobs', job),
      NAMESPACE,
    )
    notifyBackgroundWorkChanged()
    return answer
  },

  permissionDefaults: () => apiClient.get<{ defaults?: unknown }>('/remote-jobs/permissions/defaults'),

  markSeen: async (id: string) => apiClient.post<{ lastSeenAt?: string }>(`${pathOf(id)}/seen`, {}),

  setPinned: async (id: string, pinned: boolean) =>
    changing(apiClient.patch(`${pathOf(id)}/pin`, { pinned }), NAMESPACE),

  setArchived: async (id: string, archived: boolean) =>
    leaving(id, apiClient.patch(`${pathOf(id)}/archive`, { archived })),

  remove: async (id: string) => leaving(id, apiClient.delete(pathOf(id))),
}

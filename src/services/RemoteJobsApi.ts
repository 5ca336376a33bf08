import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeWithRetry, writeOnce } from '@/core/http/writeOnce'
import { queued, sets } from '@/core/http/writes'
import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'
import { notifyBackgroundWorkChanged } from './backgroundWorkEvents'
import type { JobQuestionAnswer, PendingQuestion } from './jobQuestions'
import { ActiveJobStatuses, type JobStatus } from './remoteJobStatus'

/** A task's outgoing network traffic, and its limits. */
export interface JobEgress {
  requests?: number
  /** Only the first domains; `domainTotal` is the number of all. */
  domains?: readonly EgressDomain[]
  domainTotal?: number
  blocked?: boolean
  bytesOut?: number
  softLimitBytes?: number
  hardLimitBytes?: number
}

export interface EgressDomain {
  host: string
  requests?: number
  bytesOut?: number
}

/** The agent's steps in one round, the oldest first. */
export interface JobActivity {
  items?: JobActivityItem[]
  /** How many older steps are missing in `items`. */
  truncated?: number
  /** Number of calls, by kind of tool. */
  stats?: Partial<Record<string, number>>
}

export interface JobActivityItem {
  kind: 'think' | 'tool'
  tool?: string
  /** "running" or "error"; any other value means that the step is finished. */
  status?: string
  ts?: string
  text?: string
  detail?: string
}

/** One round of a cloud task: a request that an agent carries out on the user's cloud PC. Times are ISO strings. */
export interface RemoteJob {
  id: string
  title: string
  status: JobStatus
  /** Why the round failed or paused. */
  error?: string | null
  /** A description of the current step. */
  currentStep?: string | null
  /** A percentage. */
  progress?: number | null
  egress?: JobEgress | null
  /** Absent in lists; in a thread it may have `stats` but no `items`. */
  activity?: JobActivity | null
  /** The credits spent so far. */
  creditsCharged?: number | null
  /** An estimate while the round runs. */
  creditsEstimated?: number | null
  /** The site at which the agent has to sign in. */
  authDomain?: string | null
  loginUrl?: string | null
  /** The assistant's message at the end of the round. The conversation shows the round's card above it. */
  messageId?: string | null
  artifactCount?: number | null
  /** The result of the round, ready for download. */
  artifactFileId?: string | null
  artifactName?: string | null
  artifactBytes?: number | null
  /** The task's files are stored as versions (`workspaceHeadSha` is the hash of the latest one) or as one snapshot. */
  workspaceVersions?: number | null
  workspaceHeadSha?: string | null
  snapshotBytes?: number | null
  pinned?: boolean
  projectName?: string | null
  createdAt: string
  updatedAt?: string | null
  startedAt?: string | null
  completedAt?: string | null
  archivedAt?: string | null
  /** When the user last opened the task, on any device. */
  lastSeenAt?: string | null
}

export interface RemoteJobListQuery {
  /** One or more statuses, separated by commas. */
  status?: string
  /** True lists only archived tasks; otherwise they are left out. */
  archived?: boolean
  q?: string
  withCounts?: boolean
  limit?: number
  /** Most recently changed first. */
  sort?: 'updated'
  cursor?: string
  projectId?: string
}

export interface RemoteJobListPage {
  jobs: RemoteJob[]
  nextCursor?: string | null
  /** Counts all tasks of the user, regardless of the filters. */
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
  /** The conversation in which the request was written. Its messages move into the task's own conversation. */
  draftSessionId: string
  skipUserMessage: boolean
  projectId?: string
  /** If absent, the user's default permissions apply. */
  permissions?: object
  /** A repeated request with the same key creates no second task. */
  idempotencyKey: string
}

/** A task with all its rounds. Each new request of the user starts another round. */
export interface RemoteJobThread {
  /** The first request. */
  prompt?: string | null
  root: RemoteJob & {
    /** The assistant's summary of the request. */
    taskBrief?: string | null
    forkFrom?: { title: string; versionNo: number } | null
  }
  latest: RemoteJob
  jobs?: RemoteJob[]
  /** The state of messages that were sent while a round ran. */
  steerings?: SteeringReceipt[]
  pendingLogin?: { requestId: string; prompt: string } | null
  pendingQuestion?: PendingQuestion | null
}

export interface SteeringReceipt {
  id: string
  sourceMessageId?: string | null
  /** "applied", "expired" or "rejected"; any other value means that the message still waits. */
  status: string
  appliedStep?: number | null
  error?: string | null
}

export interface WorkspaceVersion {
  jobId: string
  versionNo: number
  status: JobStatus
  createdAt: string
  completedAt?: string | null
  outputCount?: number
  hasWorkspace?: boolean
  memoryChars?: number
}

/** A file that a task has created. It is stored in the drive. */
export interface JobArtifact {
  fileId: string
  filename: string
  mimeType?: string
  size?: number
  url?: string
  thumbnailUrl?: string | null
  createdAt?: string
}

export interface JobCreditRound {
  jobId: string
  versionNo: number
  status: JobStatus
  creditsCharged: number
  createdAt: string
  completedAt?: string | null
  durationSec?: number | null
}

export interface JobSkillsView {
  /** Slugs of the skills that apply. */
  effective: string[]
  /** The task's own selection; null if the defaults apply. */
  selection: string[] | null
  available: Record<'user' | 'official', { slug: string; name?: string; description?: string }[]>
  editable: boolean
  /**
   * When a change of the skills takes effect. "current_claim" means in the current round, which hasn't started yet. Any
   * other value means in the next round.
   */
  appliesTo: string
}

export interface JobPermissionsView {
  effective: unknown
  defaults: unknown
  /** The task has permissions of its own. */
  overridden: boolean
}

interface Titled {
  status: JobStatus
  title: string
}
interface VersionsView extends Titled {
  /** Oldest first. */
  versions: WorkspaceVersion[]
  currentVersionJobId?: string
  latestJobId?: string
}

const NAMESPACE = 'remote-job'
/**
 * The cache key of a task with its conversation. An archived task is removed from all cached data in `NAMESPACE`. The
 * conversation has its own namespace, so that it stays available.
 */
export const jobThreadKey = (jobId: string) => [`${NAMESPACE}-thread`, 'detail', { jobId }] as const
const pathOf = (id: string) => `/remote-jobs/${pathSegment(id)}`

/** Changes the state of a task, and refreshes the number of running tasks. */
async function changeState(id: string, how: 'continue' | 'cancel' | 'retry'): Promise<void> {
  await writeOnce(
    () => refreshAfter(apiClient.post(`${pathOf(id)}/${how}`, {}), NAMESPACE),
    async () => {
      const { latest } = await RemoteJobsApi.getThread(id)
      const isActive = ActiveJobStatuses.includes(latest.status)
      return how === 'cancel' ? !isActive : isActive || latest.id !== id
    },
  )
  notifyBackgroundWorkChanged()
}

interface ReplyBody {
  requestId: string
  value?: string
  answers?: readonly JobQuestionAnswer[]
}

/** Replies to a task that waits for the user. If the response is lost, the task shows whether it still waits. */
const reply = async (id: string, to: 'login' | 'question', body: ReplyBody): Promise<unknown> =>
  writeOnce(
    () => refreshAfter(apiClient.post(`${pathOf(id)}/${to}-reply`, body), NAMESPACE),
    async () => {
      const { pendingLogin, pendingQuestion, latest } = await RemoteJobsApi.getThread(id)
      const isAsking = [pendingLogin, pendingQuestion].some((asked) => asked?.requestId === body.requestId)
      // The server also closes the question if no reply arrives in time, but then it pauses the task. So the reply has
      // arrived only if the task isn't paused.
      return !isAsking && latest.status !== 'paused'
    },
  )

/** Cloud tasks. They exist only on the server. */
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
    const making = writeWithRetry(() => apiClient.post<{ job: { id: string }; reused?: boolean }>('/remote-jobs', job))
    const answer = await refreshAfter(making, NAMESPACE)
    notifyBackgroundWorkChanged()
    return answer
  },

  /** `find` looks for the new task if the response is lost. */
  async fork(
    id: string,
    copy: { versionJobId: string; prompt: string; title?: string },
    find: () => Promise<string | undefined>,
  ): Promise<string> {
    const making = writeOnce(
      async () => (await apiClient.post<{ job: { id: string } }>(`${pathOf(id)}/fork`, copy)).job.id,
      find,
    )
    const answer = await refreshAfter(making, NAMESPACE)
    notifyBackgroundWorkChanged()
    return answer
  },
  /** Resumes a paused task. */
  continue: (id: string) => changeState(id, 'continue'),
  cancel: (id: string) => changeState(id, 'cancel'),
  retry: (id: string) => changeState(id, 'retry'),

  /** If a round is running, the agent reads the message before its next step. Otherwise the message starts a new round. */
  sendMessage: async (
    id: string,
    message: {
      content: string
      attachments?: readonly object[]
      skipUserMessage?: boolean
      sourceMessageId?: string
      /** A repeated request with the same `clientId` has no further effect. */
      clientId?: string
    },
    hasArrived: () => Promise<boolean>,
  ) =>
    refreshAfter(
      writeOnce(() => apiClient.post<unknown>(`${pathOf(id)}/messages`, message), hasArrived),
      NAMESPACE,
    ),
  loginReply: async (id: string, requestId: string, value: string) => reply(id, 'login', { requestId, value }),
  answerQuestion: async (id: string, requestId: string, answers: readonly JobQuestionAnswer[]) =>
    reply(id, 'question', { requestId, answers }),
  /**
   * Answers questions for which the task no longer waits. Returns the new round that continues the task with the answers.
   * A repeated request returns the same round.
   */
  async reanswerQuestion(id: string, requestId: string, answers: readonly JobQuestionAnswer[]) {
    const path = `${pathOf(id)}/question-reanswer`
    return refreshAfter(sets.post<{ jobId: string }>(path, { requestId, answers }), NAMESPACE)
  },

  getActivity: async (id: string) =>
    (await apiClient.get<{ activity?: JobActivity }>(`${pathOf(id)}/activity`)).activity,
  /** `jobId` is the round whose files are returned, by default the latest one. */
  getArtifacts: async (id: string, { limit, jobId }: { limit?: number; jobId?: string } = {}) =>
    apiClient.get<Titled & { outputs: JobArtifact[] }>(`${pathOf(id)}/artifacts`, { limit, jobId }),
  getVersions: async (id: string) => apiClient.get<VersionsView>(`${pathOf(id)}/versions`),
  getCredits: async (id: string) =>
    apiClient.get<{ totalCredits: number; rounds: JobCreditRound[] }>(`${pathOf(id)}/credits`),

  getSkills: async (id: string) => apiClient.get<JobSkillsView>(`${pathOf(id)}/skills`),
  /** `null` restores the defaults. */
  updateSkills: async (id: string, slugs: readonly string[] | null) =>
    sets.patch<JobSkillsView>(`${pathOf(id)}/skills`, { slugs }),
  getPermissions: async (id: string) => apiClient.get<JobPermissionsView>(`${pathOf(id)}/permissions`),
  updatePermissions: async (id: string, permissions: object | { resetToDefault: true }) =>
    sets.patch<JobPermissionsView>(`${pathOf(id)}/permissions`, permissions),

  /** Sites at which the cloud PC stays signed in for the user. */
  listAuthStates: async () =>
    (await apiClient.get<{ states?: { id: string; domain: string }[] }>('/remote-jobs/auth-states')).states ?? [],
  revokeAuthState: async (id: string) => deleteOnce(`/remote-jobs/auth-states/${pathSegment(id)}`),

  permissionDefaults: () => apiClient.get<{ defaults?: unknown }>('/remote-jobs/permissions/defaults'),

  markSeen: async (id: string) => queued.post<{ lastSeenAt?: string }>(`${pathOf(id)}/seen`, {}),

  setPinned: async (id: string, pinned: boolean) =>
    refreshAfter(sets.patch(`${pathOf(id)}/pin`, { pinned }), NAMESPACE),

  setArchived: async (id: string, archived: boolean) =>
    refreshAfterDelete(sets.patch(`${pathOf(id)}/archive`, { archived }), NAMESPACE, id),

  remove: async (id: string) => {
    await refreshAfterDelete(deleteOnce(pathOf(id)), NAMESPACE, id)
    // Without this, the deleted task's conversation could still be opened offline.
    await deleteQueryCacheEntry(jobThreadKey(id))
  },
}

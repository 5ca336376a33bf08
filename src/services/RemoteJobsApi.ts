import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { doAgain, doOnce } from '@/core/http/doOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { kept, sets } from '@/core/http/writes'
import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { removing } from '@/localdata/queryCache/takeOutOfCopies'
import { notifyBackgroundWorkChanged } from './backgroundWorkEvents'
import type { JobQuestionAnswer, PendingQuestion } from './jobQuestions'
import { ActiveJobStatuses, type JobStatus } from './remoteJobStatus'

/** A task's traffic into the internet, and its limits. */
export interface JobEgress {
  /** How many requests went out. */
  requests?: number
  /** The first places to which they went; `domainTotal` counts all. */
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
  /** How many older ones were left out. */
  truncated?: number
  /** Calls by kind of tool. */
  stats?: Partial<Record<string, number>>
}

export interface JobActivityItem {
  kind: 'think' | 'tool'
  tool?: string
  /** "running", "error"; anything else is over. */
  status?: string
  ts?: string
  text?: string
  detail?: string
}

/** One request that an agent carries out on the user's cloud PC. Times are ISO texts. */
export interface RemoteJob {
  id: string
  title: string
  status: JobStatus
  /** Why it failed or paused. */
  error?: string | null
  /** The present step, in words. */
  currentStep?: string | null
  /** A percentage. */
  progress?: number | null
  egress?: JobEgress | null
  /** Lists leave it out, and a thread may have the numbers alone. */
  activity?: JobActivity | null
  /** The credits spent so far. */
  creditsCharged?: number | null
  /** An estimate while the round runs. */
  creditsEstimated?: number | null
  /** The site at which the agent has to sign in. */
  authDomain?: string | null
  loginUrl?: string | null
  /** The message with which the round ended; it stands before that. */
  messageId?: string | null
  artifactCount?: number | null
  /** The result of the round, ready to be fetched. */
  artifactFileId?: string | null
  artifactName?: string | null
  artifactBytes?: number | null
  /** The kept state of its work: the number of versions, the last of them, or a copy of its folder. */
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
  /** How many of all the user's tasks run and wait, beyond the filters too. */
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

/** A task with all its rounds: each new wish starts another. */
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
  /** "applied", "expired", "rejected"; anything else still waits. */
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

/** A file that a task has made. It lies in the drive. */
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
  /** Slugs in force. */
  effective: string[]
  /** The task's own; null while the defaults hold. */
  selection: string[] | null
  available: Record<'user' | 'official', { slug: string; name?: string; description?: string }[]>
  editable: boolean
  /** "current_claim": a change holds as soon as a worker takes the round; else from the next one on. */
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
  /** The newest stands last. */
  versions: WorkspaceVersion[]
  currentVersionJobId?: string
  latestJobId?: string
}

const NAMESPACE = 'remote-job'
/** Where the device keeps a task with its conversation: not among the lists, from which an archived task is taken out. */
export const jobThreadKey = (jobId: string) => [`${NAMESPACE}-thread`, 'detail', { jobId }] as const
const pathOf = (id: string) => `/remote-jobs/${pathSegment(id)}`

/** Changes the state of a task, and has the running ones counted again. */
async function moving(id: string, how: 'continue' | 'cancel' | 'retry'): Promise<void> {
  await doOnce(
    () => changing(apiClient.post(`${pathOf(id)}/${how}`, {}), NAMESPACE),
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

/** Replies to a task that waits. Without an answer the task itself tells whether it still asks. */
const reply = async (id: string, to: 'login' | 'question', body: ReplyBody): Promise<unknown> =>
  doOnce(
    () => changing(apiClient.post(`${pathOf(id)}/${to}-reply`, body), NAMESPACE),
    async () => {
      const { pendingLogin, pendingQuestion, latest } = await RemoteJobsApi.getThread(id)
      const isAsking = [pendingLogin, pendingQuestion].some((asked) => asked?.requestId === body.requestId)
      // A task that was not answered in time pauses.
      return !isAsking && latest.status !== 'paused'
    },
  )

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
    const making = doAgain(() => apiClient.post<{ job: { id: string }; reused?: boolean }>('/remote-jobs', job))
    const answer = await changing(making, NAMESPACE)
    notifyBackgroundWorkChanged()
    return answer
  },

  /** `find` looks for it when the answer is lost. */
  async fork(
    id: string,
    copy: { versionJobId: string; prompt: string; title?: string },
    find: () => Promise<string | undefined>,
  ): Promise<string> {
    const making = doOnce(
      async () => (await apiClient.post<{ job: { id: string } }>(`${pathOf(id)}/fork`, copy)).job.id,
      find,
    )
    const answer = await changing(making, NAMESPACE)
    notifyBackgroundWorkChanged()
    return answer
  },
  /** Goes on where it paused. */
  continue: (id: string) => moving(id, 'continue'),
  cancel: (id: string) => moving(id, 'cancel'),
  retry: (id: string) => moving(id, 'retry'),

  /** While a round runs it steers that one; else it begins the next. */
  sendMessage: async (
    id: string,
    message: {
      content: string
      attachments?: readonly object[]
      skipUserMessage?: boolean
      sourceMessageId?: string
      /** Sent again with the same one, it counts once. */
      clientId?: string
    },
    hasArrived: () => Promise<boolean>,
  ) =>
    changing(
      doOnce(() => apiClient.post<unknown>(`${pathOf(id)}/messages`, message), hasArrived),
      NAMESPACE,
    ),
  loginReply: async (id: string, requestId: string, value: string) => reply(id, 'login', { requestId, value }),
  answerQuestion: async (id: string, requestId: string, answers: readonly JobQuestionAnswer[]) =>
    reply(id, 'question', { requestId, answers }),
  /** Gives back the round that goes on with the new answers: sent again, the same one. */
  async reanswerQuestion(id: string, requestId: string, answers: readonly JobQuestionAnswer[]) {
    const path = `${pathOf(id)}/question-reanswer`
    return changing(sets.post<{ jobId: string }>(path, { requestId, answers }), NAMESPACE)
  },

  getActivity: async (id: string) =>
    (await apiClient.get<{ activity?: JobActivity }>(`${pathOf(id)}/activity`)).activity,
  /** Those of another version when its round is named. */
  getArtifacts: async (id: string, { limit, jobId }: { limit?: number; jobId?: string } = {}) =>
    apiClient.get<Titled & { outputs: JobArtifact[] }>(`${pathOf(id)}/artifacts`, { limit, jobId }),
  getVersions: async (id: string) => apiClient.get<VersionsView>(`${pathOf(id)}/versions`),
  getCredits: async (id: string) =>
    apiClient.get<{ totalCredits: number; rounds: JobCreditRound[] }>(`${pathOf(id)}/credits`),

  getSkills: async (id: string) => apiClient.get<JobSkillsView>(`${pathOf(id)}/skills`),
  /** Null returns to the defaults. */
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

  markSeen: async (id: string) => kept.post<{ lastSeenAt?: string }>(`${pathOf(id)}/seen`, {}),

  setPinned: async (id: string, pinned: boolean) => changing(sets.patch(`${pathOf(id)}/pin`, { pinned }), NAMESPACE),

  setArchived: async (id: string, archived: boolean) =>
    removing(sets.patch(`${pathOf(id)}/archive`, { archived }), NAMESPACE, id),

  remove: async (id: string) => {
    await removing(deleteOnce(pathOf(id)), NAMESPACE, id)
    // Else its conversation would still open without a link.
    await deleteQueryCacheEntry(jobThreadKey(id))
  },
}

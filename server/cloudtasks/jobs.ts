/**
 * A cloud task is a thread of rounds, and a round is one job. The first one's id is the task's, and its record also
 * keeps what belongs to the task as a whole.
 */
import { notFound } from '../answers.ts'
import { addMessage, mediaIdsOf, messagesOf } from '../messages.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { Design } from '../workspace/types.ts'
import type { World } from '../World.ts'
import type { Course } from './course.ts'
import type { JobPermissions } from './permissions.ts'
import { positionOf } from './position.ts'

interface JobFields {
  title: string
  /** As it was last written. While the round runs, `positionOf` says more. */
  status: string
  /** On every round but the first. */
  rootId?: string
  prompt?: string
  /** Files of the drive that were sent along. */
  fileIds?: string[]
  /** Of a turn in a project's conversation, which is no task. */
  conversationId?: string
  /** With the same one it is sent once more, not anew. */
  clientId?: string
  /** The maker of the result, where the request doesn't tell it. */
  maker?: 'goalThemes' | 'workspace'
  /** The wish for the user's workspace. */
  design?: Design
  /** The steps of the round, planned when it began. */
  course?: Course
  startedAt?: string | null
  completedAt?: string | null
  error?: string | null
  creditsCharged?: number
  artifactFileIds?: string[]
  /** Files on which it works: those of the round before it, or of the task from which it was forked. */
  baseFileIds?: string[]
  /** The agent's message at its end. */
  messageId?: string
  /** The user's messages while it ran. */
  steerings?: Steering[]

  // Of the whole task
  /** Its number begins behind that of the version from which it was forked. */
  forkFrom?: { title: string; versionNo: number }
  /** The request of the task from which it was forked. */
  earlierRequests?: string[]
  /** Null: as the user has them switched on. */
  skillSlugs?: string[] | null
  pinned?: boolean
  archivedAt?: string | null
  /** When the user last looked at it, on any device. */
  lastSeenAt?: string | null
  projectId?: string | null
  permissions?: JobPermissions | null
  idempotencyKey?: string
}
export type Job = JobFields & Stored

interface Steering {
  id: string
  messageId: string
  content: string
  fileIds?: string[]
  /** A time in milliseconds. */
  at: number
}

export interface Thread {
  root: Job
  /** The first one stands first. */
  jobs: Job[]
  latest: Job
}

export const jobsOf = (world: World) => world.records.table<JobFields>('remoteJobs')

export const sessionOf = (taskId: string) => `task:${taskId}`

/** Where the round speaks. */
export const sessionOfJob = ({ id, rootId, conversationId }: Job): string =>
  conversationId ? `project:${conversationId}` : sessionOf(rootId ?? id)

/** The newest task first. */
export function threadsOf(world: World, userId: string): Thread[] {
  const threads = new Map<string, Thread>()
  for (const job of jobsOf(world).all(userId)) {
    if (job.conversationId) continue
    const thread = threads.get(job.rootId ?? '')
    if (thread) {
      thread.jobs.push(job)
      thread.latest = job
    } else if (!job.rootId) threads.set(job.id, { root: job, jobs: [job], latest: job })
  }
  return [...threads.values()].reverse()
}

/** The task to which a round belongs. */
export function threadOf(world: World, userId: string, jobId: string): Thread | undefined {
  const job = jobsOf(world).find(userId, jobId)
  if (!job?.conversationId)
    return job && threadsOf(world, userId).find(({ root }) => root.id === (job.rootId ?? job.id))
  // The page of a task also shows a turn of a project, with those around it.
  const jobs = jobsOf(world)
    .all(userId)
    .filter(({ conversationId }) => conversationId === job.conversationId)
  return { root: jobs[0]!, jobs, latest: jobs.at(-1)! }
}

export function findThread(world: World, userId: string, jobId: string): Thread {
  const thread = threadOf(world, userId, jobId)
  if (!thread) throw notFound('任务')
  return thread
}

/** The texts and pictures of the task's page are kept with the round's messages. */
export function sessionAskedFor(world: World, userId: string, sessionId = ''): string {
  const [, jobId = ''] = /^task:(.+)$/.exec(sessionId) ?? []
  const job = jobsOf(world).find(userId, jobId)
  return job ? sessionOfJob(job) : sessionId
}

export const isActive = ({ status }: Job): boolean => /^(queued|claimed|running|waiting_.*)$/.test(status)

type OwnFields =
  | 'title'
  | 'prompt'
  | 'fileIds'
  | 'maker'
  | 'projectId'
  | 'permissions'
  | 'idempotencyKey'
  | 'clientId'
  | 'skillSlugs'
  | 'baseFileIds'
  | 'forkFrom'
  | 'earlierRequests'

interface NewTask extends Pick<JobFields, OwnFields> {
  /** The conversation in which the request was written before there was a task. */
  draftSessionId?: string
  /** The request stands in that conversation already. */
  skipUserMessage?: boolean
}

export function createTask(world: World, userId: string, task: NewTask): Job {
  const { draftSessionId, skipUserMessage, ...fields } = task
  const job = jobsOf(world).insert(userId, { ...fields, status: 'queued' })
  const sessionId = sessionOf(job.id)
  const messages = messagesOf(world)
  const sent = draftSessionId ? messages.all(userId).filter((message) => message.sessionId === draftSessionId) : []
  for (const message of sent) messages.update(message, { sessionId })
  // The app's additions for the agent stand behind the user's own words.
  const [words = ''] = (fields.prompt ?? '').split('\n\n--- 技能：')
  if (!skipUserMessage && words) addMessage(world, userId, { sessionId, content: words })
  return job
}

/** A task goes with its rounds and its conversation; the files that it made stay in the drive. */
export function removeTask(world: World, { root, jobs }: Thread): void {
  const messages = messagesOf(world)
  for (const message of messages.all(root.userId))
    if (message.sessionId === sessionOf(root.id)) messages.remove(message)
  for (const job of jobs) jobsOf(world).remove(job)
}

/** The tasks that have ended since the user last opened them. */
export const countUnviewedJobs = (world: World, userId: string): number =>
  threadsOf(world, userId).filter(
    ({ root, latest }) =>
      /^(done|failed)$/.test(latest.status) && !root.archivedAt && (latest.completedAt ?? '') > (root.lastSeenAt ?? ''),
  ).length

/** The files with which a conversation began, named by the request or by its messages. */
export const filesSentTo = (world: World, { userId, id, rootId, fileIds = [] }: Job): string[] => {
  const sessionId = sessionOf(rootId ?? id)
  const shown = messagesOf(world)
    .all(userId)
    .filter((message) => message.sessionId === sessionId && message.role === 'user')
  return [...new Set([...fileIds, ...shown.flatMap(mediaIdsOf)])]
}

/** A round as it stands now. */
export function describeJob(job: Job, now = Date.now()) {
  const {
    course: _course,
    permissions: _permissions,
    idempotencyKey: _key,
    clientId: _clientId,
    maker: _maker,
    design: _design,
    fileIds: _ids,
    baseFileIds: _base,
    steerings: _steerings,
    earlierRequests: _requests,
    skillSlugs: _skills,
    ...fields
  } = job
  return { ...fields, ...positionOf(job, now) }
}

/** The whole task as one entry of a list. Looking at it or pinning it is no change of the task. */
export function describeTask({ root, jobs, latest }: Thread, now = Date.now()) {
  const { id, title, createdAt, pinned = false, archivedAt = null, lastSeenAt = null, projectId = null } = root
  return {
    ...describeJob(latest, now),
    id,
    title,
    createdAt,
    pinned,
    archivedAt,
    lastSeenAt,
    projectId,
    creditsCharged: jobs.reduce((sum, job) => sum + describeJob(job, now).creditsCharged, 0),
    updatedAt: latest.completedAt ?? latest.startedAt ?? latest.createdAt,
  }
}

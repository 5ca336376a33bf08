/**
 * A cloud task is a thread of rounds, and a round is one job. The first one's id is the task's, and its record also
 * keeps what belongs to the task as a whole. A conversation of a project is such a thread too: its rounds are turns.
 */
import { addMessage, mediaIdsOf, messagesOf, type Message } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { Design } from '../workspace/types.ts'
import type { World } from '../World.ts'
import { withoutSettings, type Course } from './course.ts'
import type { JobPermissions } from './permissions.ts'
import { positionOf } from './position.ts'
import type { Steering } from './requests.ts'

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
  /** It asks what the round before it has asked. */
  isRepeat?: true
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
}
export type Job = JobFields & Stored

export interface Thread {
  root: Job
  /** The first one stands first. */
  jobs: Job[]
  /** The one at work, or else the last. */
  latest: Job
}

export const jobsOf = (world: World) => world.records.table<JobFields>('remoteJobs')

/** Where the round speaks. */
export const sessionOf = ({ id, rootId, conversationId }: Job): string =>
  conversationId ? `project:${conversationId}` : `task:${rootId ?? id}`

export const messagesIn = (world: World, userId: string, sessionId: string): Message[] =>
  messagesOf(world)
    .all(userId)
    .filter((message) => message.sessionId === sessionId)

/** Of a project's turns several may wait for the first of them. */
export const latestOf = (jobs: readonly Job[]): Job | undefined => jobs.find(isActive) ?? jobs.at(-1)

const threadFrom = (jobs: Job[]): Thread => ({ root: jobs[0]!, jobs, latest: latestOf(jobs)! })

/** The newest task first. */
export function threadsOf(world: World, userId: string): Thread[] {
  const tasks = new Map<string, Job[]>()
  for (const job of jobsOf(world).all(userId))
    if (job.rootId) tasks.get(job.rootId)?.push(job)
    else if (!job.conversationId) tasks.set(job.id, [job])
  return [...tasks.values()].reverse().map(threadFrom)
}

/** That to which a round belongs: the page of a task also shows a turn of a project, with those around it. */
export function findThread(world: World, userId: string, jobId: string): Thread {
  const session = sessionOf(findOwn(jobsOf(world), userId, jobId, '任务'))
  const jobs = jobsOf(world).all(userId)
  return threadFrom(jobs.filter((job) => sessionOf(job) === session))
}

/** The texts and pictures of the task's page are kept with the round's messages. */
export function sessionAskedFor(world: World, userId: string, sessionId = ''): string {
  const [, jobId = ''] = /^task:(.+)$/.exec(sessionId) ?? []
  const job = jobsOf(world).find(userId, jobId)
  return job ? sessionOf(job) : sessionId
}

export const isActive = ({ status }: Job): boolean => /^(queued|claimed|running|waiting_.*)$/.test(status)

interface NewTask extends Omit<JobFields, 'status'> {
  /** The conversation in which the request was written before there was a task. */
  draftSessionId?: string
  /** The request stands in that conversation already. */
  skipUserMessage?: boolean
}

const LONGEST_TITLE = 120

export function createTask(world: World, userId: string, task: NewTask): Job {
  const { draftSessionId, skipUserMessage, ...fields } = task
  const title = task.title.slice(0, LONGEST_TITLE)
  const job = jobsOf(world).insert(userId, { ...fields, title, status: 'queued' })
  const sessionId = sessionOf(job)
  const sent = draftSessionId ? messagesIn(world, userId, draftSessionId) : []
  for (const message of sent) messagesOf(world).update(message, { sessionId })
  const words = withoutSettings(fields.prompt ?? '')
  if (!skipUserMessage && words) addMessage(world, userId, { sessionId, content: words })
  return job
}

/** All rounds of a thread go with what was said in them; the files that they made stay in the drive. */
export function removeRounds(world: World, rounds: readonly Job[]): void {
  const [first] = rounds
  const said = first ? messagesIn(world, first.userId, sessionOf(first)) : []
  for (const message of said) messagesOf(world).remove(message)
  for (const job of rounds) jobsOf(world).remove(job)
}

/** The tasks that have ended since the user last opened them. */
export const countUnviewedJobs = (world: World, userId: string): number =>
  threadsOf(world, userId).filter(
    ({ root, latest }) =>
      /^(done|failed)$/.test(latest.status) && !root.archivedAt && (latest.completedAt ?? '') > (root.lastSeenAt ?? ''),
  ).length

/** The files with which a conversation began, named by the request or by its messages. */
export function filesSentTo(world: World, job: Job): string[] {
  const said = messagesIn(world, job.userId, sessionOf(job)).filter(({ role }) => role === 'user')
  const { jobs } = findThread(world, job.userId, job.id)
  return [...new Set([...jobs.flatMap(({ fileIds = [] }) => fileIds), ...said.flatMap(mediaIdsOf)])]
}

/** A round as it stands now. */
export function describeJob(job: Job, now = Date.now()) {
  const { course: _course, ...fields } = job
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
    creditsCharged: jobs.reduce((sum, job) => sum + positionOf(job, now).creditsCharged, 0),
    updatedAt: latest.completedAt ?? latest.startedAt ?? latest.createdAt,
  }
}

/**
 * A cloud task consists of rounds, and each round (the work on one request) is one job record. The id of the first
 * round is also the id of the task, and its record holds the fields of the whole task. A conversation in a project is
 * built the same way; its rounds are called turns.
 */
import { addMessage, mediaIdsOf, messagesOf, type Message } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { Design } from '../workspace/types.ts'
import type { World } from '../World.ts'
import type { JobPermissions } from './permissions.ts'
import type { Steering } from './requests.ts'
import { withoutSkillSettings, type RoundPlan } from './roundPlan.ts'
import { progressOf } from './roundProgress.ts'

interface JobFields {
  title: string
  /** The stored status. While the round is running, `progressOf` computes a more exact one. */
  status: string
  /** The id of the first round. Missing on the first round itself. */
  rootId?: string
  prompt?: string
  /** Files of the drive that the user attached. */
  fileIds?: string[]
  /** Set on a turn in a project's conversation, which isn't a cloud task. */
  conversationId?: string
  /** The app's id of the request. A repeated request has the same id and isn't carried out twice. */
  clientId?: string
  /** This round repeats the request of the round before it. */
  isRepeat?: true
  /** The kind of work (a key of `MAKERS` in worker.ts), if the request alone doesn't decide it. */
  maker?: 'goalThemes' | 'workspace'
  /** The requested change of the user's workspace. */
  design?: Design
  /** The steps of the round, planned when it began. */
  course?: RoundPlan
  startedAt?: string | null
  completedAt?: string | null
  error?: string | null
  creditsCharged?: number
  artifactFileIds?: string[]
  /** The files on which the round works: those of the round before it, or of the task from which it was forked. */
  baseFileIds?: string[]
  /** The id of the message that reports the result or the failure of the round. */
  messageId?: string
  /** Messages that the user sent while the round was running. */
  steerings?: Steering[]

  // Fields of the whole task, which only its first round has
  /** The version from which this task was forked. Its own version numbers continue from there. */
  forkFrom?: { title: string; versionNo: number }
  /** The requests of the task from which this one was forked. */
  earlierRequests?: string[]
  /** Null means all skills that the user has switched on. */
  skillSlugs?: string[] | null
  pinned?: boolean
  archivedAt?: string | null
  /** When the user last looked at the task, on any device. */
  lastSeenAt?: string | null
  projectId?: string | null
  permissions?: JobPermissions | null
}
export type Job = JobFields & Stored

export interface Thread {
  root: Job
  /** Oldest first. */
  jobs: Job[]
  /** The active round, or the last one if none is active. */
  latest: Job
}

export const jobsOf = (world: World) => world.records.table<JobFields>('remoteJobs')

/** The id of the message session to which the round's messages belong. */
export const sessionOf = ({ id, rootId, conversationId }: Job): string =>
  conversationId ? `project:${conversationId}` : `task:${rootId ?? id}`

export const messagesIn = (world: World, userId: string, sessionId: string): Message[] =>
  messagesOf(world)
    .all(userId)
    .filter((message) => message.sessionId === sessionId)

/**
 * The first active round, or the last one if none is active. In a project, further active turns may wait behind the
 * first.
 */
export const latestOf = (jobs: readonly Job[]): Job | undefined => jobs.find(isActive) ?? jobs.at(-1)

const threadFrom = (jobs: Job[]): Thread => ({ root: jobs[0]!, jobs, latest: latestOf(jobs)! })

/** All cloud tasks of the user, newest first. */
export function threadsOf(world: World, userId: string): Thread[] {
  const tasks = new Map<string, Job[]>()
  for (const job of jobsOf(world).all(userId))
    if (job.rootId) tasks.get(job.rootId)?.push(job)
    else if (!job.conversationId) tasks.set(job.id, [job])
  return [...tasks.values()].reverse().map(threadFrom)
}

/**
 * Returns the whole task to which a round belongs. For a turn in a project, returns its whole conversation.
 */
export function findThread(world: World, userId: string, jobId: string): Thread {
  const session = sessionOf(findOwn(jobsOf(world), userId, jobId, '任务'))
  const jobs = jobsOf(world).all(userId)
  return threadFrom(jobs.filter((job) => sessionOf(job) === session))
}

/**
 * The app requests the messages of a job with the session id `task:<job id>`. If the job is a turn in a project, its
 * messages have the session id of the conversation instead. Returns the id with which they are stored.
 */
export function resolveSessionId(world: World, userId: string, sessionId = ''): string {
  const [, jobId = ''] = /^task:(.+)$/.exec(sessionId) ?? []
  const job = jobsOf(world).find(userId, jobId)
  return job ? sessionOf(job) : sessionId
}

export const isActive = ({ status }: Job): boolean => /^(queued|claimed|running|waiting_.*)$/.test(status)

interface NewTask extends Omit<JobFields, 'status'> {
  /** The session of messages that were sent before the task existed. They are moved to the task. */
  draftSessionId?: string
  /** The user's request is already stored as a message, so it isn't added again. */
  skipUserMessage?: boolean
}

const MAX_TITLE_LENGTH = 120

export function createTask(world: World, userId: string, task: NewTask): Job {
  const { draftSessionId, skipUserMessage, ...fields } = task
  const title = task.title.slice(0, MAX_TITLE_LENGTH)
  const job = jobsOf(world).insert(userId, { ...fields, title, status: 'queued' })
  const sessionId = sessionOf(job)
  const sent = draftSessionId ? messagesIn(world, userId, draftSessionId) : []
  for (const message of sent) messagesOf(world).update(message, { sessionId })
  const words = withoutSkillSettings(fields.prompt ?? '')
  if (!skipUserMessage && words) addMessage(world, userId, { sessionId, content: words })
  return job
}

/** Deletes all rounds of one thread, with their messages. The files that they made stay in the drive. */
export function removeRounds(world: World, rounds: readonly Job[]): void {
  const [first] = rounds
  const said = first ? messagesIn(world, first.userId, sessionOf(first)) : []
  messagesOf(world).removeMany(said)
  jobsOf(world).removeMany(rounds)
}

/** The number of tasks that have ended since the user last opened them. */
export const countUnviewedJobs = (world: World, userId: string): number =>
  threadsOf(world, userId).filter(
    ({ root, latest }) =>
      /^(done|failed)$/.test(latest.status) && !root.archivedAt && (latest.completedAt ?? '') > (root.lastSeenAt ?? ''),
  ).length

/** All files that the user has sent to a task or conversation, with a request or in messages. */
export function filesSentTo(world: World, job: Job): string[] {
  const said = messagesIn(world, job.userId, sessionOf(job)).filter(({ role }) => role === 'user')
  const { jobs } = findThread(world, job.userId, job.id)
  return [...new Set([...jobs.flatMap(({ fileIds = [] }) => fileIds), ...said.flatMap(mediaIdsOf)])]
}

/** A round with its present progress, as it is sent to the app. */
export function describeJob(job: Job, now = Date.now()) {
  const { course: _course, ...fields } = job
  return { ...fields, ...progressOf(job, now) }
}

/** The whole task as one entry of a list. Viewing or pinning a task doesn't change its `updatedAt`. */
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
    creditsCharged: jobs.reduce((sum, job) => sum + progressOf(job, now).creditsCharged, 0),
    updatedAt: latest.completedAt ?? latest.startedAt ?? latest.createdAt,
  }
}

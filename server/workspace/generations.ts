/**
 * The user's requests to change the workspace. Each request is also a message in a project's conversation, where the
 * user can follow and stop it. It is carried out like a cloud task.
 */
import { cloudPcOf } from '../cloudtasks/cloudPc.ts'
import { isActive, jobsOf, type Job } from '../cloudtasks/jobs.ts'
import { conversationsOf, startTurn, type ProjectConversation } from '../cloudtasks/projects/conversations.ts'
import { addProject, projectsOf } from '../cloudtasks/projects/projectRecords.ts'
import { areStepsFinished, progressOf } from '../cloudtasks/roundProgress.ts'
import { cancel } from '../cloudtasks/rounds.ts'
import { badRequest, notFound } from '../http/errors.ts'
import type { World } from '../World.ts'
import { versionMadeBy } from './design.ts'
import type { Design } from './types.ts'
import { liveVersion, versionStatus } from './versions.ts'

export interface GenerationRequest extends Design {
  requestId: string
  prompt: string
}

const MAKER = 'workspace' as const

/** The user's requests to change the workspace, oldest first. */
export const generationsOf = (world: World, userId: string): Job[] =>
  jobsOf(world)
    .all(userId)
    .filter(({ maker }) => maker === MAKER)

export function startGeneration(
  world: World,
  userId: string,
  { requestId, prompt, ...design }: GenerationRequest,
): Job {
  const generations = generationsOf(world, userId)
  const known = generations.find(({ clientId }) => clientId === requestId)
  if (known) return known
  if (generations.some(isActive)) throw badRequest('上一个改造还没完成，等它结束再发')
  const isAboutLive = !!design.baseVersionId && design.baseVersionId === liveVersion(world, userId)?.id
  const request = { id: requestId, content: prompt, maker: MAKER, design: { ...design, isAboutLive } }
  const { turn } = startTurn(world, conversationFor(world, userId, generations.at(-1)), request)
  return jobsOf(world).find(userId, turn.id)!
}

/** Continues the conversation of the last request. If there is none, or its project was archived, starts a new one. */
function conversationFor(world: World, userId: string, last: Job | undefined): ProjectConversation {
  const projects = projectsOf(world)
    .all(userId)
    .filter(({ archivedAt }) => !archivedAt)
  const known = last && conversationsOf(world).find(userId, last.conversationId ?? '')
  if (known && projects.some(({ id }) => id === known.projectId)) return known
  const project =
    projects.find(({ isDefault }) => isDefault) ??
    projects[0] ??
    addProject(world, userId, { name: '我的项目', description: null })
  return conversationsOf(world).insert(userId, { projectId: project.id, title: '改造工作台' })
}

export function cancelGeneration(world: World, userId: string, id: string): void {
  const job = generationsOf(world, userId).find((generation) => generation.id === id)
  if (!job) throw notFound('这次改造')
  cancel(world, job)
}

export function describeGeneration(world: World, job: Job, now = Date.now()) {
  const { id, createdAt, prompt, conversationId, design } = job
  const { baseVersionId, mode } = design ?? {}
  return { id, createdAt, jobId: id, conversationId, prompt, baseVersionId, mode, ...stateOf(world, job, now) }
}

function stateOf(world: World, job: Job, now: number) {
  const { status, error } = job
  const version = status === 'done' ? versionMadeBy(world, job) : undefined
  if (version) return { status: versionStatus(world, version), versionId: version.id, summary: version.summary }
  if (!isActive(job)) return { status, error: error ?? undefined }
  if (status === 'queued') return waitingStatus(world, job, now)
  // With a model, the steps have no duration, so `areStepsFinished` would be true before the model has answered.
  if (!world.model && areStepsFinished(job, now)) return { status: 'queued', executionStatus: 'done' }
  const { progress, currentStep } = progressOf(job, now)
  return { status: 'queued', executionStatus: 'running', progress, currentStep }
}

/** For tests: if the request contains "#boot-error", the cloud PC reports an error this long before it is ready. */
const LATE_MS = 1_500

function waitingStatus(world: World, { userId, prompt = '' }: Job, now: number) {
  const { status, isOn, readyAt } = cloudPcOf(world, userId, now)
  if (isOn) return { status: 'queued' }
  // The cloud PC is off, and will be started for this request.
  if (!status || status === 'stopped') return { status: 'pending' }
  const isLate = world.playsScenes && prompt.includes('#boot-error') && readyAt - now < LATE_MS
  return { status: 'queued', executionStatus: isLate ? 'boot-error' : 'booting' }
}

/** What the user asks of a task or in a conversation of a project. A running round takes it up at its next step. */
import { randomUUID } from 'node:crypto'
import { asText } from '../http/readRequest.ts'
import { badRequest } from '../http/refusals.ts'
import { readAttachments } from '../media.ts'
import { addMessage } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { isActive, jobsOf, sessionOf, type Job } from './jobs.ts'
import { timesOf } from './position.ts'

export interface TaskRequest {
  /** With the same one it is sent once more, not anew. */
  id: string
  content: string
  fileIds?: string[]
  /** Of the message, where it stands in the conversation already. */
  messageId?: string
}
/** What came while a round ran. */
export interface Steering extends TaskRequest {
  /** A time in milliseconds. */
  at: number
}

export function readRequest(world: World, userId: string, body: Fields): TaskRequest {
  const content = asText(body.prompt ?? body.content).trim()
  const fileIds = readAttachments(world, userId, body)
  if (!content && !fileIds.length) throw badRequest('请先写下需求')
  const messageId = body.skipUserMessage === true ? asText(body.sourceMessageId) : undefined
  return { id: asText(body.clientId) || randomUUID(), content, fileIds, messageId }
}

/** The round that this request has begun or joined already: a device that heard no answer sends it again. */
export const findKnown = (rounds: readonly Job[], requestId: string): Job | undefined =>
  rounds.find(({ clientId, steerings = [] }) => clientId === requestId || steerings.some(({ id }) => id === requestId))

/** Gives back the id of its message. */
export const keepMessage = (world: World, job: Job, { content, messageId }: TaskRequest): string =>
  messageId ?? addMessage(world, job.userId, { sessionId: sessionOf(job), content }).id

export function steer(world: World, job: Job, request: TaskRequest): void {
  const steering = { ...request, messageId: keepMessage(world, job, request), at: Date.now() }
  jobsOf(world).update(job, {
    fileIds: [...(job.fileIds ?? []), ...(request.fileIds ?? [])],
    steerings: [...(job.steerings ?? []), steering],
  })
}

/** What became of each steering; the result has all of them. A project has its own word for those still `waiting`. */
export function describeSteerings(job: Job, now: number, waiting = job.status === 'queued' ? 'pending' : 'received') {
  const steps = timesOf(job)
  const until = isActive(job) ? now : Date.parse(job.completedAt ?? '')
  return (job.steerings ?? []).map(({ id, messageId: sourceMessageId, content, at }) => {
    const known = { id, sourceMessageId, content, appliedStep: null, error: null }
    const next = steps.findIndex(({ startsAt }) => startsAt > at)
    if (job.status === 'done' || (next >= 0 && steps[next]!.startsAt <= until))
      return { ...known, status: 'applied', appliedStep: next < 0 ? steps.length : next + 1 }
    return isActive(job) ? { ...known, status: waiting } : { ...known, status: 'expired', error: '这一轮已经结束' }
  })
}

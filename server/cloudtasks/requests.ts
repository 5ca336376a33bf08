/**
 * Requests of the user to a cloud task or to a conversation of a project. A message that is sent while a round is
 * running (a "steering") is applied at the next step of that round.
 */
import { randomUUID } from 'node:crypto'
import { badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import { readAttachments } from '../media.ts'
import { addMessage } from '../messages.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { isActive, jobsOf, sessionOf, type Job } from './jobs.ts'
import { timesOf } from './roundProgress.ts'

export interface TaskRequest {
  /** The app's id of the request. A repeated request has the same id and isn't carried out twice. */
  id: string
  content: string
  fileIds?: string[]
  /** The id of the request's message, if this message exists already. */
  messageId?: string
}
/** A message that the user sent while a round was running. */
export interface Steering extends TaskRequest {
  /** When it was sent, in milliseconds. */
  at: number
}

export function readRequest(world: World, userId: string, body: Fields): TaskRequest {
  const content = asText(body.prompt ?? body.content).trim()
  const fileIds = readAttachments(world, userId, body)
  if (!content && !fileIds.length) throw badRequest('请先写下需求')
  const messageId = body.skipUserMessage === true ? asText(body.sourceMessageId) : undefined
  return { id: asText(body.clientId) || randomUUID(), content, fileIds, messageId }
}

/**
 * The round that this request has already started, or to which it was added. The app repeats a request if it didn't
 * receive the response.
 */
export const findKnown = (rounds: readonly Job[], requestId: string): Job | undefined =>
  rounds.find(({ clientId, steerings = [] }) => clientId === requestId || steerings.some(({ id }) => id === requestId))

/** Saves the request as a message, unless that message exists already. Returns the id of the message. */
export const keepMessage = (world: World, job: Job, { content, messageId }: TaskRequest): string =>
  messageId ?? addMessage(world, job.userId, { sessionId: sessionOf(job), content }).id

export function steer(world: World, job: Job, request: TaskRequest): void {
  const steering = { ...request, messageId: keepMessage(world, job, request), at: Date.now() }
  jobsOf(world).update(job, {
    fileIds: [...(job.fileIds ?? []), ...(request.fileIds ?? [])],
    steerings: [...(job.steerings ?? []), steering],
  })
}

/**
 * The status of each message that was sent while the round was running. A finished round has applied them all.
 * `waiting` is the status of messages that aren't applied yet: "queued" in a project, and "pending" or "received" in a
 * cloud task.
 */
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

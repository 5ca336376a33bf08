/** Continues a task, by a new round or by a message to the running one, and ends a round early. */
import { creditsOf } from '../credits.ts'
import { ApiError } from '../http/errors.ts'
import { addMessage } from '../messages.ts'
import type { World } from '../World.ts'
import { updateChatCard, withdrawQuestions } from './chatCard.ts'
import { isActive, jobsOf, sessionOf, type Job, type Thread } from './jobs.ts'
import { addTurn, conversationsOf } from './projects/conversations.ts'
import { keepMessage, steer, type TaskRequest } from './requests.ts'
import { answersGiven, withoutInterruptions, withoutSkillSettings, withoutSceneWords } from './roundPlan.ts'
import { openWait, progressOf } from './roundProgress.ts'

/** Starts the next round of a task. It works on the files of the round before. */
function startRound(
  world: World,
  { root, latest }: Thread,
  fields: Pick<Job, 'prompt' | 'fileIds' | 'clientId' | 'isRepeat'>,
): Job {
  const jobs = jobsOf(world)
  const conversation = conversationsOf(world).find(root.userId, root.conversationId ?? '')
  if (conversation) return addTurn(world, conversation, fields)
  if (root.archivedAt) jobs.update(root, { archivedAt: null })
  withdrawQuestions(world, latest, 'answered')
  const { userId, title, id: rootId } = root
  const baseFileIds = filesOf(latest)
  return jobs.insert(userId, { ...fields, title, rootId, baseFileIds, status: 'queued' })
}

export const filesOf = ({ artifactFileIds, baseFileIds = [] }: Job): string[] => artifactFileIds ?? baseFileIds

/**
 * Repeats or continues the latest round. If the app sends the request twice, the second one only returns the round that
 * was started by the first.
 */
export function repeatOrContinue(world: World, thread: Thread, jobId: string): Job {
  const { latest } = thread
  if (latest.id !== jobId || isActive(latest)) return latest
  const { prompt = latest.title, fileIds } = latest
  return startRound(world, thread, {
    prompt: withoutInterruptions(world, prompt) || latest.title,
    fileIds,
    isRepeat: true,
  })
}

/** Adds the message to the running round, or starts another round with it if none is running. */
export function sendMessage(world: World, thread: Thread, request: TaskRequest): void {
  const { latest } = thread
  const wait = openWait(latest, Date.now())
  if (wait) {
    const reason = wait.kind === 'login' ? '请先完成任务中的登录请求' : '请先回答上方的问题，确认后任务继续执行'
    throw new ApiError(409, reason, 'TASK_WAITING')
  }
  if (isActive(latest)) {
    steer(world, latest, request)
    return
  }
  keepMessage(world, latest, request)
  const { id: clientId, content, fileIds } = request
  startRound(world, thread, { prompt: content || '请基于我发送的参考素材完成任务。', fileIds, clientId })
}

/** The request of a round, the messages added while it was running, and the user's answers to questions. */
export const requestsOfRound = (world: World, { prompt, title, steerings = [], course }: Job): string[] =>
  [withoutSkillSettings(prompt ?? title), ...steerings.map(({ content }) => content), ...answersGiven(course)]
    .map((request) => withoutSceneWords(world, request))
    .filter(Boolean)

/** All requests of a task up to and including this round. */
export function requestsUpTo(world: World, { root, jobs }: Thread, { id }: Job): string[] {
  const until = jobs.slice(0, jobs.findIndex((job) => job.id === id) + 1)
  const requests = until.flatMap((job) => requestsOfRound(world, job).slice(job.isRepeat ? 1 : 0))
  return [...(root.earlierRequests ?? []), ...requests]
}

/**
 * The fields that all final messages of the agent in a round have. In a project, the message id contains the id of the
 * round, so that the app can show the steps of the round above the message.
 */
export const finalMessageFields = (job: Job) =>
  ({ ...(job.conversationId && { id: `ptev_${job.id}_1` }), role: 'assistant', sessionId: sessionOf(job) }) as const

export function fail(world: World, job: Job, error: string, now: number): void {
  const { id: messageId } = addMessage(world, job.userId, { ...finalMessageFields(job), content: `没有做完：${error}` })
  const failed = { completedAt: new Date(now).toISOString(), status: 'failed', error, messageId }
  updateChatCard(world, jobsOf(world).update(job, failed), now)
}

/**
 * Cancels an active or paused round. A paused round has already ended, so it gets no final message and isn't charged.
 */
export function cancel(world: World, job: Job): void {
  const isPaused = job.status === 'paused'
  if (!isActive(job) && !isPaused) return
  const now = Date.now()
  const { creditsCharged } = progressOf(job, now)
  const ended = !isPaused && {
    // Without a final message, the app would show the steps of this round together with those of the next one.
    messageId: addMessage(world, job.userId, { ...finalMessageFields(job), content: '停下了，这一轮没有做完。' }).id,
    completedAt: new Date(now).toISOString(),
    creditsCharged: creditsOf(world, job.userId).charge(creditsCharged, 'sandbox_job'),
  }
  updateChatCard(world, jobsOf(world).update(job, { ...ended, status: 'canceled' }), now)
  withdrawQuestions(world, job, 'canceled')
}

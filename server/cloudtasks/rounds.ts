/** How a task goes on: by a new round, or by what the user says to the one that runs. */
import { randomUUID } from 'node:crypto'
import { badRequest, Refusal } from '../answers.ts'
import { creditsOf } from '../credits.ts'
import { addMessage } from '../messages.ts'
import type { World } from '../World.ts'
import { updateChatCard, withdrawQuestions } from './chatCard.ts'
import { answersIn, withoutStops, withoutWords } from './course.ts'
import { isActive, jobsOf, sessionOfJob, type Job, type Thread } from './jobs.ts'
import { openWait, positionOf } from './position.ts'
import { addTurn, conversationsOf } from './projects/conversations.ts'

/** The next one works on the files of the last. */
function startRound(world: World, { root, latest }: Thread, fields: Pick<Job, 'prompt' | 'fileIds' | 'clientId'>): Job {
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

/** Once more, or on from where it stopped. Asked a second time, it has gone on already. */
export function goOn(world: World, thread: Thread, jobId: string): Job {
  const { latest } = thread
  if (latest.id !== jobId || isActive(latest)) return latest
  const { prompt = latest.title, fileIds } = latest
  return startRound(world, thread, { prompt: withoutStops(prompt) || latest.title, fileIds })
}

interface Said {
  /** Known to whoever sends it again. */
  id?: string
  content: string
  fileIds?: string[]
  /** The message stands in the conversation already. */
  messageId?: string
}

/** Taken up by the running round at its next step; after its end it begins another. */
export function say(world: World, thread: Thread, { id = randomUUID(), content, fileIds = [], messageId }: Said): void {
  const { root, latest } = thread
  if (!content && !fileIds.length) throw badRequest('请先写下需求')
  const now = Date.now()
  const wait = openWait(latest, now)
  if (wait) {
    const reason = wait.kind === 'login' ? '请先完成任务中的登录请求' : '请先回答上方的问题，确认后任务继续执行'
    throw new Refusal(409, reason, 'TASK_WAITING')
  }
  const storedId = messageId ?? addMessage(world, root.userId, { sessionId: sessionOfJob(root), content }).id
  if (!isActive(latest)) {
    const prompt = content || '请基于我发送的参考素材完成任务。'
    startRound(world, thread, { prompt, fileIds, clientId: id })
    return
  }
  jobsOf(world).update(latest, {
    fileIds: [...(latest.fileIds ?? []), ...fileIds],
    steerings: [...(latest.steerings ?? []), { id, messageId: storedId, content, fileIds, at: now }],
  })
}

/** The request of a round, what was added while it ran, and what the user has answered. */
export const requestsIn = ({ prompt, title, steerings = [], course }: Job): string[] =>
  [(prompt ?? title).split('\n\n--- 技能：')[0]!, ...steerings.map(({ content }) => content), ...answersIn(course)]
    .map(withoutWords)
    .filter(Boolean)

/** All that was asked of a task up to this round. */
export function requestsOf({ root, jobs }: Thread, { id }: Job): string[] {
  const until = jobs.slice(0, jobs.findIndex((job) => job.id === id) + 1)
  const all = [...(root.earlierRequests ?? []), ...until.flatMap(requestsIn)]
  // A round that was repeated has asked the same. 再短一点 may be said again later.
  return all.filter((text, at) => text !== all[at - 1])
}

export function cancel(world: World, { root, latest }: Thread, jobId: string): void {
  if (latest.id !== jobId || !(isActive(latest) || latest.status === 'paused')) return
  const now = Date.now()
  const isPaused = latest.status === 'paused'
  const { creditsCharged } = positionOf(latest, now)
  const canceled = jobsOf(world).update(latest, {
    status: 'canceled',
    ...(!isPaused && {
      completedAt: new Date(now).toISOString(),
      creditsCharged: creditsOf(world, root.userId).charge(creditsCharged, 'sandbox_job'),
    }),
  })
  updateChatCard(world, canceled, now)
  withdrawQuestions(world, latest, 'canceled')
}

/** The card of a task that was started in the chat. */
import { messagesOf } from '../messages.ts'
import type { World } from '../World.ts'
import { describeJob, type Job } from './jobs.ts'

const TYPE = 'agent_progress'

export function progressCard(job: Job, now = Date.now()) {
  const { title, status, progress, currentStep, startedAt, completedAt, createdAt, error } = describeJob(job, now)
  const step = status === 'done' ? '已完成' : (currentStep ?? '')
  const id = job.rootId ?? job.id
  return { type: TYPE, id, title, status, progress, step, createdAt, startedAt, completedAt, error }
}

/** When a round begins and when it ends. */
export function updateChatCard(world: World, job: Job, now: number): void {
  const card = progressCard(job, now)
  const messages = messagesOf(world)
  const isItsCard = (kept: unknown) => {
    const { type, id } = (kept ?? {}) as Partial<typeof card>
    return type === TYPE && id === card.id
  }
  for (const message of messages.all(job.userId).filter((each) => isItsCard(each.card)))
    messages.update(message, { card })
}

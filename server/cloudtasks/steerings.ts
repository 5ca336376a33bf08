import { isActive, type Job } from './jobs.ts'
import { timesOf } from './position.ts'

/** What the user has said to a running round, each with what became of it. The file is written with all of it. */
export function steeringsOf(job: Job, now: number) {
  const steps = timesOf(job)
  const until = isActive(job) ? now : Date.parse(job.completedAt ?? '')
  return (job.steerings ?? []).map((steering) => {
    const next = steps.findIndex(({ startsAt }) => startsAt > steering.at)
    if (job.status === 'done' || (next >= 0 && steps[next]!.startsAt <= until))
      return { ...steering, status: 'applied', appliedStep: next < 0 ? steps.length : next + 1 }
    return { ...steering, status: isActive(job) ? 'queued' : 'expired', appliedStep: null }
  })
}

/** As the app knows them of a task. */
export const steeringReceipts = (job: Job, now: number) =>
  steeringsOf(job, now).map(({ id, messageId: sourceMessageId, status, appliedStep }) => ({
    id,
    sourceMessageId,
    appliedStep,
    error: status === 'expired' ? '这一轮已经结束' : null,
    status: status !== 'queued' ? status : job.status === 'queued' ? 'pending' : 'received',
  }))

import { isActive, type Job } from './jobs.ts'
import { timesOf } from './position.ts'

/** The state of each message that was sent to a running round. */
export function steeringReceipts(job: Job, now: number) {
  const steps = timesOf(job)
  return (job.steerings ?? []).map(({ id, messageId: sourceMessageId, at }) => {
    const next = steps.findIndex(({ startsAt }) => startsAt > at)
    const isTakenUp = job.status === 'done' || (next >= 0 && steps[next]!.startsAt <= now)
    const receipt = { id, sourceMessageId, appliedStep: null, error: null }
    if (isTakenUp) return { ...receipt, status: 'applied', appliedStep: next < 0 ? steps.length : next + 1 }
    return isActive(job)
      ? { ...receipt, status: job.status === 'queued' ? 'pending' : 'received' }
      : { ...receipt, status: 'expired', error: '这一轮已经结束' }
  })
}

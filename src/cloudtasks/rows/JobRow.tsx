/*
 * Adapts a job to TaskListRow, which does the drawing: it joins the facts into one line, adds
 * badges for an unviewed result and a traffic warning, and opens the task's page on a click.
 */
import { memo } from 'react'
import { useElapsed } from '@/chat/cards/useElapsedText'
import { appRouter } from '@/core/navigation/appRouter'
import { formatDurationText, formatMonthDayTime } from '@/core/text/dateTexts'
import { getEgressWarning } from '@/services/jobEgress'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { taskHref } from '../taskHref'
import { TaskListRow } from './TaskListRow'

interface JobRowProps {
  job: RemoteJob
  isUnviewed: boolean
  /** Selected with the keyboard. */
  isActive?: boolean
  /**
   * Receives the job, so a list can pass the same function to all rows; a new function on each
   * render would defeat the memo below.
   */
  onHold: (job: RemoteJob) => void
}

export const JobRow = memo(function JobRow({ job, isUnviewed, isActive, onHold }: JobRowProps) {
  const { id, title, status, pinned, projectName, creditsCharged } = job
  const warning = getEgressWarning(job.egress)
  // Empty entries are dropped before joining, so a job without project or credits leaves no stray
  // separator. The hook may stand in the array because the array is built on every render.
  const facts = [
    projectName,
    formatMonthDayTime(job.createdAt) || '—',
    useRunTime(job),
    creditsCharged ? `${creditsCharged} 积分` : '',
  ]
  // A row fades only if its job has ended and it is neither unviewed nor pinned.
  return (
    <TaskListRow
      id={id}
      status={status}
      title={title || '未命名任务'}
      pinned={pinned}
      isPast={!isUnviewed && !pinned && /^(done|failed|canceled)$/.test(status)}
      isActive={isActive}
      meta={facts.filter(Boolean).join(' · ')}
      badges={
        (isUnviewed || warning) && (
          <>
            {isUnviewed && (
              <span title="任务已结束，点进任务查看结果与产物" className="flex items-center gap-1.5">
                <span aria-hidden className="size-1.5 rounded-full bg-badge" />
                待查看
              </span>
            )}
            {warning && (
              <span title={warning.about} className={warning.kind === 'blocked' ? 'text-destructive' : 'text-warning'}>
                {warning.label}
              </span>
            )}
          </>
        )
      }
      onOpen={() => appRouter.push(taskHref(id))}
      onHold={() => onHold(job)}
    />
  )
})

function useRunTime({ startedAt, completedAt }: RemoteJob): string {
  const ms = useElapsed({ start: startedAt, end: completedAt, running: !completedAt }) ?? 0
  // Whole seconds are passed on, so 61,900 ms counts as 61. No time or a negative one gives a
  // dash.
  return ms > 0 ? formatDurationText(Math.floor(ms / 1000)) : '—'
}

import { Activity, CircleAlert, CircleCheck } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { subscribeBackgroundWorkChanged } from '@/services/backgroundWorkEvents'
import { getEgressWarning } from '@/services/jobEgress'
import { isJobUnviewed, subscribeJobSeen } from '@/services/jobSeen'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { cn } from '@/ui/cn'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { DayCard } from './DayCard'

const SHOWN = 3
const RUNNING_MS = 4_000
/**
 * While no task is running, there is practically no polling: the tasks are loaded when one starts or the user returns
 * to the page.
 */
const RESTING_MS = 86_400_000
const ALL = actionSegmentHref('tasks', 'cloud')

const isRunning = ({ status }: RemoteJob): boolean => ActiveJobStatuses.includes(status)

/** The cloud tasks that are running, or have finished with results that the user hasn't viewed. */
export function CloudTasksCard() {
  const jobs = useCloudTasks()
  const running = jobs.filter(isRunning)
  const finished = jobs.filter((job) => !isRunning(job) && isJobUnviewed(job))
  if (!running.length && !finished.length) return null
  const head = running.length
    ? { icon: Activity, title: '云任务运行中', isRunning: true, count: running.length }
    : { icon: CircleCheck, title: '云任务已完成待查看', count: finished.length }
  return (
    <DayCard {...head} allHref={ALL}>
      <div className="grid grid-cols-1 gap-3">
        {running.slice(0, SHOWN).map((job) => (
          <RunningJob key={job.id} {...job} />
        ))}
        <MoreLink count={running.length - SHOWN} what="进行中" />
        {running.length > 0 && finished.length > 0 && (
          <h3 className="border-t border-border pt-3 text-xs text-muted-foreground tabular-nums">
            已完成待查看 {finished.length}
          </h3>
        )}
        {finished.slice(0, SHOWN).map((job) => (
          <FinishedJob key={job.id} {...job} />
        ))}
        <MoreLink count={finished.length - SHOWN} what="待查看" />
      </div>
    </DayCard>
  )
}

function useCloudTasks(): readonly RemoteJob[] {
  const [jobs, setJobs] = useState<readonly RemoteJob[]>([])
  const load = async () => {
    try {
      setJobs((await RemoteJobsApi.list({ limit: 50 })).jobs)
    } catch (failure) {
      appLogger.warnUnlessTransient('[HomePage] 加载云任务失败', failure)
      // Thrown again, so that `usePolling` waits longer after each failure.
      throw failure
    }
  }
  usePolling({ enabled: true, intervalMs: jobs.some(isRunning) ? RUNNING_MS : RESTING_MS, onPoll: load })

  const onStarted = useEffectEvent(() => void load().catch(() => undefined))
  useEffect(() => {
    const stopListening = subscribeBackgroundWorkChanged(() => onStarted())
    // The card leaves out finished tasks that the user has viewed. The new array makes it render again.
    const stop = subscribeJobSeen(() => setJobs((known) => [...known]))
    return () => {
      stopListening()
      stop()
    }
  }, [])
  return jobs
}

const openJob = (id: string) => appRouter.push(`/tasks/detail?id=${encodeURIComponent(id)}`)
const ROW = 'ui-control -mx-2 grid min-h-touch grid-cols-1 gap-1 rounded-inner px-2 py-1 text-left hover:bg-fill'

function RunningJob({ id, title, status, progress, currentStep, egress }: RemoteJob) {
  const share = Math.min(100, Math.max(0, Math.round(progress ?? 0)))
  const warning = getEgressWarning(egress)
  return (
    <button type="button" onClick={() => openJob(id)} className={ROW}>
      <span className="flex items-center gap-2">
        <span className="min-w-0 grow truncate">{title}</span>
        {warning && (
          <span title={warning.about} className={cn('rounded-full', warning.kind === 'blocked' && 'text-destructive')}>
            {warning.kind === 'blocked' ? warning.label : <StatusBadge tone="care">{warning.label}</StatusBadge>}
          </span>
        )}
        <span className={cn('shrink-0 text-xs', status.startsWith('waiting') ? 'text-warning' : 'text-primary')}>
          {JOB_STATUS_LABELS[status]}
        </span>
      </span>
      <span className="flex items-center gap-3 text-xs text-muted-foreground tabular-nums">
        <ProgressBar value={share} ariaLabel="任务进度" className="h-1 grow" />
        {share}%
      </span>
      {currentStep && <span className="truncate text-xs text-muted-foreground">{currentStep}</span>}
    </button>
  )
}

function FinishedJob({ id, title, status, error, completedAt }: RemoteJob) {
  const hasFailed = status === 'failed'
  const Icon = hasFailed ? CircleAlert : CircleCheck
  const time = completedAt ? formatMonthDayTime(completedAt) : ''
  return (
    <button type="button" onClick={() => openJob(id)} className={ROW}>
      <span className="flex items-center gap-2">
        <Icon size={16} aria-hidden className={cn('shrink-0', hasFailed ? 'text-destructive' : 'text-success')} />
        <span className="min-w-0 grow truncate">{title}</span>
        <span className="shrink-0 text-xs text-muted-foreground">{JOB_STATUS_LABELS[status]}</span>
        <StatusBadge tone="soft">待查看</StatusBadge>
      </span>
      <span className="truncate pl-6 text-xs text-muted-foreground tabular-nums">
        {hasFailed ? error || '任务执行失败，点进查看详情' : `${time} 完成，点进查看结果与产物`.trim()}
      </span>
    </button>
  )
}

const MoreLink = ({ count, what }: { count: number; what: string }) =>
  count > 0 && (
    <button
      type="button"
      onClick={() => appRouter.push(ALL)}
      className="justify-self-start text-xs text-muted-foreground hover:text-foreground"
    >
      还有 {count} 个{what}
    </button>
  )

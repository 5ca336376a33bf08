import {
  ChevronDown,
  Clock,
  KeyRound,
  Lightbulb,
  LoaderCircle,
  MessageCircleQuestionMark,
  Sparkles,
  type LucideIcon,
} from 'lucide-react'
import { useState } from 'react'
import { CARD_RULE } from '@/chat/cards/CardParts'
import { useElapsedText } from '@/chat/cards/useElapsedText'
import { formatMessageTime } from '@/chat/engine/summaries/messageTexts'
import { useToday } from '@/core/activity/useToday'
import { formatClockTime, formatDurationText } from '@/core/text/dateTexts'
import { RemoteJobsApi, type JobActivity, type RemoteJob } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, type JobStatus } from '@/services/remoteJobStatus'
import { cn } from '@/ui/cn'
import { useBusy } from '@/ui/form/useBusy'
import { RoundActivitySheet } from './RoundActivitySheet'
import { hasRoundActivity, roundHeadline, stepLabelOf } from './roundTexts'

/** The rounds of work between two messages of the conversation, or at its end. */
export const JobRoundFeed = ({ jobs }: { jobs: readonly RemoteJob[] }) =>
  jobs.filter(hasRoundActivity).map((job) => <JobRoundCard key={job.id} job={job} />)

const ICONS: Partial<Record<JobStatus, { icon: LucideIcon; look?: string }>> = {
  claimed: { icon: LoaderCircle, look: 'animate-spin text-primary' },
  running: { icon: LoaderCircle, look: 'animate-spin text-primary' },
  queued: { icon: Clock },
  waiting_input: { icon: KeyRound, look: 'text-warning' },
  waiting_question: { icon: MessageCircleQuestionMark, look: 'text-primary' },
}

/** Shows what was done in one round, and how long it took. A tap opens its steps. */
function JobRoundCard({ job }: { job: RemoteJob }) {
  const [isOpen, setIsOpen] = useState(false)
  const [loaded, setLoaded] = useState<{ activity: JobActivity; counts: string }>()
  const [hasFailed, setHasFailed] = useState(false)
  const { isBusy, run } = useBusy()
  // `stats` counts the calls of tools. If it has changed since the steps were loaded, there are new steps.
  const counts = JSON.stringify(job.activity?.stats ?? {})
  const isLatest = loaded?.counts === counts
  // If `job` contains no steps, the loaded ones are shown. New steps are loaded when the user opens the sheet again.
  const activity = job.activity?.items?.length ? job.activity : (loaded?.activity ?? job.activity)
  const items = activity?.items ?? []
  const headline = roundHeadline(job, isLatest ? activity : job.activity)
  const canLoad =
    !job.activity?.items?.length &&
    !(isLatest && items.length) &&
    Object.values(job.activity?.stats ?? {}).some((value) => Number(value) > 0)
  const canOpen = items.length > 0 || canLoad

  const load = async () => {
    setHasFailed(false)
    const read = await RemoteJobsApi.getActivity(job.id).catch(() => undefined)
    if (read) setLoaded({ activity: read, counts })
    else setHasFailed(true)
  }
  const open = () => {
    setIsOpen(true)
    if (canLoad) void run(load)
  }

  const start = job.startedAt || job.createdAt
  const startText = formatMessageTime(start, useToday())
  const { icon: Icon, look } = ICONS[job.status] ?? { icon: Sparkles }
  const thought = items.filter(({ kind }) => kind === 'think').at(-1)
  const facts = [stepLabelOf(job, headline), useTimeLine(job), creditsOf(job)].filter(Boolean)
  return (
    <section aria-label="一轮执行" className="grid w-full grid-cols-1 gap-2">
      {startText && <p className="text-center text-xs text-muted-foreground tabular-nums">{startText}</p>}
      <button
        type="button"
        disabled={!canOpen}
        aria-haspopup={canOpen ? 'dialog' : undefined}
        aria-expanded={canOpen ? isOpen : undefined}
        onClick={open}
        className="w-full rounded-card border border-border p-3 text-left text-sm enabled:hover:border-primary-line"
      >
        <span className="flex items-start gap-2">
          <Icon size={18} aria-hidden className={cn('mt-0.5 shrink-0', look ?? 'text-muted-foreground')} />
          <span className="min-w-0 flex-1">
            <span className="block truncate font-semibold">{headline}</span>
            {facts.length > 0 && (
              <span className="block text-xs text-muted-foreground tabular-nums">{facts.join(' · ')}</span>
            )}
          </span>
          {canOpen && (
            <ChevronDown
              size={18}
              aria-hidden
              className={cn('shrink-0 text-muted-foreground', isOpen && 'rotate-180')}
            />
          )}
        </span>
        {thought && (
          <span className={cn(CARD_RULE, 'mt-2.5 flex gap-2 text-muted-foreground')}>
            <Lightbulb size={18} aria-hidden className="mt-0.5 shrink-0" />
            <span className="line-clamp-3 tabular-nums">
              {thought.ts && `${formatClockTime(thought.ts)} · `}
              {thought.detail || thought.text}
            </span>
          </span>
        )}
      </button>
      <RoundActivitySheet
        open={isOpen}
        onClose={() => setIsOpen(false)}
        subtitle={[startText && `${startText} 开始`, durationOf(job) && `耗时 ${durationOf(job)}`]
          .filter(Boolean)
          .join(' · ')}
        activity={activity}
        isRunning={job.status === 'claimed' || job.status === 'running'}
        isLoading={isBusy}
        hasFailed={hasFailed}
        onRetry={() => void run(load)}
      />
    </section>
  )
}

function durationOf({ startedAt, completedAt }: RemoteJob): string | undefined {
  const ms = Date.parse(completedAt ?? '') - Date.parse(startedAt ?? '')
  return ms > 0 ? formatDurationText(ms / 1000) : undefined
}

function useTimeLine(job: RemoteJob): string | undefined {
  const { status, startedAt, createdAt, completedAt, progress } = job
  const isRunning = status === 'claimed' || status === 'running'
  const elapsed = useElapsedText({ start: startedAt || createdAt, end: completedAt, running: isRunning })
  if (!elapsed) return undefined
  if (isRunning) return `耗时 ${elapsed} · ${Math.min(Math.max(progress ?? 0, 0), 100)}%`
  if (ActiveJobStatuses.includes(status) || !completedAt) return undefined
  return durationOf(job) ?? `耗时 ${elapsed}`
}

const creditsOf = ({ status, creditsEstimated }: RemoteJob): string | undefined =>
  typeof creditsEstimated === 'number'
    ? `${ActiveJobStatuses.includes(status) ? '≈ ' : ''}${creditsEstimated} 积分`
    : undefined

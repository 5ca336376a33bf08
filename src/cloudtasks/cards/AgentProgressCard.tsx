import { CircleAlert, LoaderCircle, Square } from 'lucide-react'
import { usePathname } from 'wouter/use-browser-location'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MESSAGE_CARD_CLASS } from '@/chat/cards/MessageCardShell'
import { useElapsedText } from '@/chat/cards/useElapsedText'
import { appRouter } from '@/core/navigation/appRouter'
import { RemoteJobsApi, type RemoteJob } from '@/services/RemoteJobsApi'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { taskHref } from '../taskHref'

interface AgentProgressFields extends Pick<
  RemoteJob,
  'id' | 'title' | 'status' | 'progress' | 'createdAt' | 'startedAt' | 'completedAt' | 'error'
> {
  step?: string
  /** Follow-up requests that the user sent while the task was running. */
  followUpCount?: number
  followUpApplied?: number
  lastFollowUp?: string
}

/** A task that waits for the user counts as active elsewhere, but not as running on this card. */
const CARD_RUNNING_STATUSES = ['queued', 'claimed', 'running']

/** Progress of a task that was started in the chat. While it runs, the chat passes newer versions of `card`. */
export function AgentProgressCard({ card, inChat = true }: ChatCardProps<AgentProgressFields>) {
  const task = card
  const { id, title, status, step, error } = task
  const isRunning = CARD_RUNNING_STATUSES.includes(status)
  const hasFailed = status === 'failed'
  const elapsed = useElapsedText({
    start: task.startedAt || task.createdAt,
    end: task.completedAt,
    running: isRunning,
  })
  const progress = Math.min(Math.max(task.progress || 0, 0), 100)
  const canStop = usePathname() === '/' && inChat && isRunning
  const { isBusy, run } = useBusy()
  const stop = async () => {
    await RemoteJobsApi.cancel(id)
    window.dispatchEvent(new CustomEvent('agent-task-canceled', { detail: { taskId: id } }))
  }
  const tone = hasFailed
    ? 'bg-destructive-soft text-destructive'
    : status === 'canceled'
      ? 'bg-fill text-muted-foreground'
      : 'bg-primary-soft text-primary'
  return (
    <Surface
      data-slot="message-card"
      data-in-chat={inChat || undefined}
      className={cn(MESSAGE_CARD_CLASS, 'relative flex flex-col gap-2.5 overflow-hidden hover:border-primary-line')}
    >
      <div className="flex items-center gap-2.5">
        <IconTile icon={isRunning ? Spinning : hasFailed ? CircleAlert : VelmorineAssistant} className={tone} />
        <div className="min-w-0 flex-1">
          <p className="flex items-baseline gap-2">
            {/* The button's click area covers the whole card. */}
            <button
              type="button"
              onClick={() => appRouter.push(taskHref(id))}
              className="min-w-0 flex-1 truncate text-left font-semibold after:absolute after:inset-0 after:rounded-card"
            >
              {step || JOB_STATUS_LABELS[status]}
            </button>
            <span className="shrink-0 text-xs text-muted-foreground tabular-nums">
              {[elapsed, isRunning && `${progress}%`].filter(Boolean).join(' · ')}
            </span>
          </p>
          <p className="truncate text-xs text-muted-foreground">{title}</p>
          {!!task.followUpCount && <p className="truncate text-xs text-muted-foreground">{describeFollowUps(task)}</p>}
        </div>
        {canStop && (
          <Button
            variant="secondary"
            size="sm"
            aria-label="停止任务"
            busy={isBusy}
            className="relative z-1"
            onClick={() => void run(stop, '停止失败，请重试')}
          >
            {!isBusy && <Square size={14} aria-hidden />}
            停止
          </Button>
        )}
      </div>
      <ProgressBar
        value={progress}
        ariaLabel="任务进度"
        // The bar is the lower edge of the card, unless an error text follows it.
        className="-mx-3 h-0.75 rounded-none bg-fill last:-mb-3"
        // The bar of a failed task is red over its full width, whatever its progress.
        barClassName={cn('rounded-none', hasFailed && 'transform-none! bg-destructive')}
      />
      {hasFailed && error && <p className="line-clamp-2 text-xs text-destructive">{error}</p>}
    </Surface>
  )
}

const Spinning = ({ size }: { size?: number }) => <LoaderCircle size={size} className="animate-spin" aria-hidden />

const describeFollowUps = ({ followUpCount, followUpApplied, lastFollowUp }: AgentProgressFields): string =>
  [
    `已补充 ${followUpCount} 条`,
    followUpApplied && `已生效 ${followUpApplied}`,
    lastFollowUp && `最新：${lastFollowUp}`,
  ]
    .filter(Boolean)
    .join(' · ')

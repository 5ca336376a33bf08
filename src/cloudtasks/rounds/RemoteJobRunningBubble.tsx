import { LoaderCircle } from 'lucide-react'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { parseStepNumber } from './roundTexts'

const RUNNING_BUBBLE_LABELS: Partial<Record<string, string>> = { queued: '排队中', claimed: '正在准备云电脑' }

/** Shown above the composer while a round is running. */
export function RemoteJobRunningBubble({ job }: { job: Pick<RemoteJob, 'status' | 'currentStep'> }) {
  const step = parseStepNumber(job.currentStep)
  return (
    <p
      role="status"
      data-surface="raised"
      // On a small phone there is no room for the step beside the companion. The step then wraps to a second line, which is
      // hidden.
      className="flex h-9 w-fit flex-wrap items-center gap-x-2 overflow-hidden rounded-full px-3.5 text-sm leading-9 whitespace-nowrap"
    >
      <LoaderCircle size={16} aria-hidden className="animate-spin text-primary" />
      {RUNNING_BUBBLE_LABELS[job.status] ?? '任务执行中'}
      {step && (
        <span data-testid="remote-job-step">
          <StatusBadge tone="soft">第 {step} 步</StatusBadge>
        </span>
      )}
    </p>
  )
}

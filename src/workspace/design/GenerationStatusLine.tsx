import { CircleAlert, CircleCheck, Sparkles } from 'lucide-react'
import type { WorkspaceGeneration } from '@/services/workspaceRecords'
import { cn } from '@/ui/cn'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { generationDetail, generationLabel, shownStatus } from './generationTexts'

export function GenerationStatusLine({ generation }: { generation: WorkspaceGeneration }) {
  const { error, progress = 0 } = generation
  const status = shownStatus(generation)
  const hasProgress = status === 'running' && progress > 1
  const Icon = ['ready', 'applied'].includes(status) ? CircleCheck : status === 'failed' ? CircleAlert : Sparkles
  const detail = generationDetail(generation)
  return (
    <div className="grid grid-cols-1 gap-2">
      <div className="flex items-center gap-2">
        <Icon size={20} strokeWidth={1.75} aria-hidden className={cn('shrink-0', !error && 'text-primary')} />
        <p role="status" className="min-w-0 grow text-sm font-semibold">
          {generationLabel(generation)}
        </p>
        {hasProgress && <span className="text-xs text-muted-foreground tabular-nums">{Math.round(progress)}%</span>}
      </div>
      {hasProgress && <ProgressBar value={progress} ariaLabel="改造进度" className="h-1" />}
      {detail && <p className={cn('text-xs', error ? 'text-destructive' : 'text-muted-foreground')}>{detail}</p>}
    </div>
  )
}

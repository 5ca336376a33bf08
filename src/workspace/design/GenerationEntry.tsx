import { Check, ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'wouter'
import { BUBBLE_CLASS, USER_BUBBLE_CLASS } from '@/chat/cards/content/MessageBubble'
import { appRouter } from '@/core/navigation/appRouter'
import type { WorkspaceGeneration } from '@/services/workspaceRecords'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { isActiveGeneration } from '../data/useCustomWorkspace'
import { GenerationStatusLine } from './GenerationStatusLine'
import { generationLabel } from './generationTexts'
import { projectConversationUrl, workspacePreviewUrl } from './workspaceUrls'

interface GenerationEntryProps {
  generation: WorkspaceGeneration
  isLast: boolean
  disabled: boolean
  onCancel: () => void
  onRevise: () => void
}

/** One of the user's requests in the chat, with its status and result below it. */
export function GenerationEntry(props: GenerationEntryProps) {
  const { prompt, status } = props.generation
  const isPast = status === 'applied' || status === 'superseded'
  return (
    <div className="grid grid-cols-1 gap-2.5">
      <p className={cn(BUBBLE_CLASS, USER_BUBBLE_CLASS, 'ml-12 justify-self-end wrap-anywhere whitespace-pre-line')}>
        {prompt}
      </p>
      {isPast ? <PastResult {...props} /> : <CurrentResult {...props} />}
    </div>
  )
}

function PastResult({ generation }: GenerationEntryProps) {
  const { versionId, mode, conversationId } = generation
  return (
    <Surface className="flex flex-wrap items-center gap-x-5 gap-y-2 rounded-card p-card text-muted-foreground">
      <Check size={16} strokeWidth={1.75} aria-hidden className="-mr-3" />
      <p role="status" className="grow text-sm">
        {generationLabel(generation)}
      </p>
      {versionId && <DetailLink href={workspacePreviewUrl(versionId, mode)}>查看预览</DetailLink>}
      {conversationId && <DetailLink href={projectConversationUrl(conversationId)}>查看项目会话</DetailLink>}
    </Surface>
  )
}

const BUTTON = 'tablet:min-w-34 tablet:justify-self-start'

function CurrentResult({ generation, isLast, disabled, onCancel, onRevise }: GenerationEntryProps) {
  const { versionId, mode, conversationId, jobId, status } = generation
  const isActive = isActiveGeneration(generation)
  return (
    <Surface className="grid grid-cols-1 gap-3 rounded-card p-card">
      <GenerationStatusLine generation={generation} />
      {(conversationId || (jobId && isActive)) && (
        <p className="flex flex-wrap gap-x-5 gap-y-2">
          {conversationId && <DetailLink href={projectConversationUrl(conversationId)}>查看项目会话</DetailLink>}
          {jobId && isActive && (
            <DetailLink href={`/tasks/detail?id=${encodeURIComponent(jobId)}`}>执行详情与待回答问题</DetailLink>
          )}
        </p>
      )}
      {versionId && (
        <Button
          variant={isLast && status === 'ready' ? 'default' : 'secondary'}
          size="sm"
          className={BUTTON}
          disabled={disabled}
          onClick={() => appRouter.push(workspacePreviewUrl(versionId, mode))}
        >
          查看预览
        </Button>
      )}
      {isActive && (
        <Button variant="outline" size="sm" className={BUTTON} disabled={disabled} onClick={onCancel}>
          取消生成
        </Button>
      )}
      {(status === 'failed' || status === 'canceled') && (
        <Button variant="secondary" size="sm" className={BUTTON} disabled={disabled} onClick={onRevise}>
          重新编辑需求
        </Button>
      )}
    </Surface>
  )
}

const DetailLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <Link
    href={href}
    className="relative inline-flex items-center gap-1 text-xs text-muted-foreground after:absolute after:inset-x-0 after:-inset-y-3 hover:text-foreground"
  >
    {children}
    <ChevronRight size={14} aria-hidden />
  </Link>
)

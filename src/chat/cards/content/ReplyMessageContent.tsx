import { CircleAlert } from 'lucide-react'
import type { ChatMessage } from '@/chat/engine/types'
import { cn } from '@/ui/cn'
import { GeneratedImagePlaceholder } from './GeneratedImagePlaceholder'
import { ASSISTANT_BUBBLE_CLASS, BUBBLE_CLASS } from './MessageBubble'
import { ProcessingSteps } from './ProcessingSteps'
import { TokenizedReply } from './TokenizedReply'

/** The reply that is being written, or has just been. */
export function ReplyMessageContent({ message }: { message: ChatMessage }) {
  const { content = '', thinking, isStreaming = false, error = false, pendingImage } = message
  const isWaiting = isStreaming && !content && !pendingImage
  return (
    <div className="flex w-full min-w-0 flex-col items-start gap-2.5">
      {thinking && <ProcessingSteps {...thinking} />}
      {isWaiting && (
        // As high as the first line of the words that will take its place.
        <p
          role="status"
          className={cn(BUBBLE_CLASS, ASSISTANT_BUBBLE_CLASS, 'flex items-center gap-2 text-muted-foreground')}
        >
          <i className="size-2 animate-breathe rounded-full bg-primary" />
          正在回复
        </p>
      )}
      {content && <TokenizedReply content={content} isStreaming={isStreaming} isBroken={error} keepExpanded />}
      {error && (
        <p role="status" className="flex items-center gap-1.5 px-1 text-xs text-muted-foreground">
          <CircleAlert size={14} aria-hidden className="shrink-0 text-destructive" />
          {content ? '回复中断，内容可能不完整' : '回复失败，请重试'}
        </p>
      )}
      {pendingImage && (
        <div className="max-w-full overflow-hidden rounded-card bg-fill">
          <GeneratedImagePlaceholder size={pendingImage.size} />
        </div>
      )}
    </div>
  )
}

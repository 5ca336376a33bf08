import { CircleAlert } from 'lucide-react'
import { useState } from 'react'
import { isReplyExpanded } from '@/chat/engine/reply/expandedReplies'
import type { ChatMessage } from '@/chat/engine/types'
import { cn } from '@/ui/cn'
import { GeneratedImagePlaceholder } from './GeneratedImagePlaceholder'
import { ASSISTANT_BUBBLE_CLASS, BUBBLE_CLASS } from './MessageBubble'
import { ProactiveCardActions } from './ProactiveCardActions'
import { ProcessingSteps } from './ProcessingSteps'
import { TokenizedReply } from './TokenizedReply'

/**
 * A reply of the assistant, while it is streaming and afterwards. Nothing visible changes when the server's copy
 * replaces the streamed one.
 */
export function ReplyMessageContent({ message, groupChat }: { message: ChatMessage; groupChat?: boolean }) {
  const {
    id,
    type,
    content = '',
    thinking,
    isStreaming = false,
    error = false,
    refusal,
    pendingImage,
    cardType,
  } = message
  const isWaiting = isStreaming && !content && !pendingImage
  // A reply that was streamed on this page is not folded when it ends, because that would move the messages below it.
  const [hasGrownHere] = useState(type === 'bot')
  return (
    <div className="flex w-full min-w-0 flex-col items-start gap-2.5">
      {thinking && <ProcessingSteps {...thinking} />}
      {isWaiting && (
        // This text is as high as the first line of the reply, so that nothing moves when the reply begins.
        <p
          role="status"
          className={cn(BUBBLE_CLASS, ASSISTANT_BUBBLE_CLASS, 'flex items-center gap-2 text-muted-foreground')}
        >
          <i className="size-2 animate-breathe rounded-full bg-primary" />
          正在回复
        </p>
      )}
      {content.trim() && (
        <TokenizedReply
          content={content}
          isStreaming={isStreaming}
          isBroken={error}
          keepExpanded={hasGrownHere}
          initialExpanded={isReplyExpanded(id)}
          groupChat={groupChat}
        />
      )}
      {error && (
        <p role="status" className="flex flex-wrap items-center gap-1.5 px-1 text-xs text-muted-foreground">
          <CircleAlert size={14} aria-hidden className="shrink-0 text-destructive" />
          {(content || !refusal) && <span>{content ? '回复中断，内容可能不完整' : '回复失败，请重试'}</span>}
          {refusal && <span>{refusal}</span>}
        </p>
      )}
      {pendingImage && (
        <div className="max-w-full overflow-hidden rounded-card bg-fill">
          <GeneratedImagePlaceholder size={pendingImage.size} />
        </div>
      )}
      {cardType?.startsWith('proactive:') && <ProactiveCardActions message={message} />}
    </div>
  )
}

import { Quote } from 'lucide-react'
import { withoutSecrets } from '@/markdown/secrets/withoutSecrets'
import { cn } from '@/ui/cn'
import { MessageCardShell } from '../MessageCardShell'
import type { MessageContentProps } from './MessageContent'

/** Messages of another conversation that a member has shared, as a read-only copy. */
export function ShareMessageContent({ message, isUser, onOpenShareMessage }: MessageContentProps) {
  const { ownerName, title, messages = [] } = message.share ?? {}
  const preview = withoutSecrets(messages.at(-1)?.content?.trim() ?? '')
  return (
    <MessageCardShell
      inChat
      onClick={onOpenShareMessage && (() => onOpenShareMessage(message))}
      className={cn('flex w-75 max-w-full flex-col gap-2 sm:w-90', isUser && 'border-primary-line bg-primary-soft')}
    >
      <p className="flex items-center gap-1.5 text-xs text-muted-foreground">
        <Quote size={14} aria-hidden className="shrink-0" />
        <span className="truncate">{ownerName} 分享的对话记录</span>
      </p>
      <p className="line-clamp-2 font-semibold">{title}</p>
      {preview && <p className="line-clamp-2 whitespace-pre-line text-muted-foreground">{preview}</p>}
      <p className="flex items-center justify-between gap-2 text-xs text-muted-foreground tabular-nums">
        共 {messages.length} 条消息 · 只读快照
        {onOpenShareMessage && <span className="text-foreground">展开查看</span>}
      </p>
    </MessageCardShell>
  )
}

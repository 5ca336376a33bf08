import { Quote, X } from 'lucide-react'
import { textOfQuote } from '@/chat/engine/summaries/textOfQuote'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'

export interface QuotedMessage {
  id?: string
  type?: string
  content?: string
  thumbnailUrl?: string
  authorName?: string
}

/** Shows the message that the user is about to quote, with a button to remove the quote. */
export function QuoteBanner({ message, onCancel }: { message: QuotedMessage; onCancel?: () => void }) {
  const { type, thumbnailUrl, authorName } = message
  const text = textOfQuote(message)
  return (
    <div
      role="group"
      aria-label="引用消息"
      data-testid="chat-input-quote-banner"
      data-surface="raised"
      className="mb-2 flex items-center gap-2.5 rounded-card px-3 py-2 text-sm text-muted-foreground"
    >
      <Quote size={16} aria-hidden className="shrink-0 text-primary" />
      <p className="line-clamp-2 min-w-0 flex-1 wrap-anywhere">
        {authorName && <b className="font-semibold text-foreground">{authorName}</b>}
        {text && `${authorName ? ' · ' : ''}${text}`}
      </p>
      {thumbnailUrl && (
        <img
          src={thumbnailUrl}
          alt={type === 'video' ? '引用的视频' : '引用的图片'}
          className="size-8 shrink-0 rounded-inner object-cover"
        />
      )}
      <button
        type="button"
        title="取消引用"
        aria-label="取消引用"
        onClick={onCancel}
        className={cn(TOUCH_AREA, 'grid size-8 shrink-0 place-items-center rounded-inner hover:bg-fill')}
      >
        <X size={16} />
      </button>
    </div>
  )
}

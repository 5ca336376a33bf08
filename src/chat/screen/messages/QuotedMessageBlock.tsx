import type { KeyboardEvent, SyntheticEvent } from 'react'
import { previewOfQuote, type QuotePreview } from '@/chat/engine/summaries/buildQuotePreview'
import { textOfQuote } from '@/chat/engine/summaries/textOfQuote'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { cn } from '@/ui/cn'

interface QuotedMessageBlockProps {
  quote: QuotePreview
  onOpen?: (quote: QuotePreview) => void
}

export function QuotedMessageBlock({ quote, onOpen }: QuotedMessageBlockProps) {
  const preview = previewOfQuote(quote)
  const { role, type, thumbnailUrl, authorName } = preview
  const text = textOfQuote(preview)
  const open = (event: SyntheticEvent) => {
    event.preventDefault()
    event.stopPropagation()
    onOpen?.(quote)
  }
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Enter' || event.key === ' ') open(event)
  }
  return (
    <div
      data-testid="quoted-message-block"
      className={cn(
        'mt-1.5 flex w-fit max-w-full items-center gap-2.5 rounded-inner bg-fill px-2.5 py-1.5 text-xs text-muted-foreground',
        onOpen && 'cursor-pointer hover:bg-fill-hover',
      )}
      {...(onOpen && { role: 'button', tabIndex: 0, title: '查看原消息', onClick: open, onKeyDown: press })}
    >
      <div className="min-w-0">
        <p>{authorName ?? (role === 'user' ? '你' : '岚汐')}的消息</p>
        {text && <p className="line-clamp-2 wrap-anywhere text-foreground">{text}</p>}
      </div>
      {thumbnailUrl && (
        <OfflineAwareImage
          src={thumbnailUrl}
          alt={type === 'video' ? '引用的视频' : '引用的图片'}
          loading="lazy"
          placeholderSize="thumb"
          className="size-10 shrink-0 rounded-inner object-cover"
        />
      )}
    </div>
  )
}

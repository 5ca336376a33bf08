import { ImageOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface WechatRecordMessageRowProps {
  id: string
  dayLabel?: string
  sender: string
  time: string
  isOwn: boolean
  /** The user has opened this message from the search. */
  isMarked?: boolean
  children: ReactNode
}

/** One message of a forwarded conversation. The first message of a day has the date above it. */
export function WechatRecordMessageRow(props: WechatRecordMessageRowProps) {
  const { id, dayLabel, sender, time, isOwn, isMarked = false, children } = props
  return (
    <div className="flex flex-col gap-4 pt-4">
      {dayLabel && (
        <p className="self-center rounded-full bg-fill px-3 text-xs leading-6.5 text-muted-foreground">{dayLabel}</p>
      )}
      {/* `data-message-id` marks the element that stays in place while older messages are added above. The date isn't
          part of this element. Otherwise the message would jump when its date disappears. */}
      <article
        data-message-id={id}
        data-own={isOwn || undefined}
        aria-current={isMarked || undefined}
        className={cn(
          'flex max-w-[82%] min-w-0 flex-col gap-1',
          isOwn ? 'items-end self-end' : 'items-start self-start',
          isMarked && 'rounded-bubble bg-primary-soft p-2 ring-1 ring-primary-line',
        )}
      >
        <p className="flex max-w-full gap-2 px-1 text-xs text-muted-foreground tabular-nums">
          {!isOwn && <span className="truncate">{sender || '未知发送人'}</span>}
          <time className="shrink-0">{time}</time>
        </p>
        {children}
      </article>
    </div>
  )
}

/** The user's own messages are green in every colour theme, as in WeChat. */
export const Bubble = ({ isOwn, children }: { isOwn: boolean; children: ReactNode }) => (
  <div
    data-palette-preview={isOwn ? 'light' : undefined}
    className={cn(
      'max-w-full rounded-bubble px-3 py-2 text-base wrap-anywhere whitespace-pre-wrap',
      isOwn
        ? 'rounded-br-[0.375rem] bg-[#95ec69] text-[#111] [--muted-foreground:#33501f]'
        : 'rounded-bl-[0.375rem] bg-muted',
    )}
  >
    {children}
  </div>
)

/** Explains why a picture, a video or a file is missing. */
export const MissingMedium = ({ text, filename }: { text: string; filename?: string }) => (
  <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
    <ImageOff size={16} aria-hidden className="shrink-0" />
    <span>
      {text}
      {filename && <span className="block">{filename}</span>}
    </span>
  </span>
)

/** [图片] → 图片 */
export const mediaMarkerLabel = (marker: string): string => marker.replace(/^\[|\]$/g, '').trim() || '媒体'

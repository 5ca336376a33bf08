import { FileX2, LoaderCircle } from 'lucide-react'
import type { KeyboardEvent, ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'

/** The look of every card in a message; cards that draw their own outer element wear it too. */
export const MESSAGE_CARD_CLASS = 'w-full min-w-0 rounded-card p-3 text-sm text-foreground wrap-anywhere'

export const MESSAGE_CARD_CLICKABLE_CLASS = 'cursor-pointer transition-colors hover:border-primary-line'

interface MessageCardShellProps {
  loading?: boolean
  /** Its record is gone: the card says so in place of its content. */
  deleted?: boolean
  className?: string
  onClick?: () => void
  /**
   * What a press does, without the title, which is heard right after it. Needed by cards with buttons or links of their
   * own: those can't lie in a button. False where one of them opens the card too.
   */
  openLabel?: string | false
  inChat?: boolean
  children?: ReactNode
}

export function MessageCardShell({
  loading = false,
  deleted = false,
  className,
  onClick,
  openLabel,
  inChat = false,
  children,
}: MessageCardShellProps) {
  const isClickable = onClick && !loading && !deleted
  const press = (event: KeyboardEvent) => {
    // A key pressed on a button inside belongs to that button.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
    event.preventDefault()
    onClick?.()
  }
  return (
    <Surface
      data-slot="message-card"
      data-in-chat={inChat || undefined}
      aria-busy={loading || undefined}
      className={cn(
        MESSAGE_CARD_CLASS,
        isClickable && MESSAGE_CARD_CLICKABLE_CLASS,
        openLabel && 'relative',
        className,
      )}
      {...(isClickable &&
        (openLabel === undefined ? { role: 'button', tabIndex: 0, onClick, onKeyDown: press } : { onClick }))}
    >
      {isClickable && openLabel && (
        // For keys and screen readers: its click reaches the card, and the mouse passes through it.
        <button type="button" aria-label={openLabel} className="pointer-events-none absolute inset-0 rounded-card" />
      )}
      {deleted ? (
        <CardStatus icon={<FileX2 size={16} aria-hidden />}>内容已删除</CardStatus>
      ) : loading ? (
        <CardStatus icon={<LoaderCircle size={16} className="animate-spin" aria-hidden />}>加载中...</CardStatus>
      ) : (
        children
      )}
    </Surface>
  )
}

const CardStatus = ({ icon, children }: { icon: ReactNode; children: string }) => (
  <p role="status" className="flex items-center gap-2 text-muted-foreground">
    {icon}
    {children}
  </p>
)

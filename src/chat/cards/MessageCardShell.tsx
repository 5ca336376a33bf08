import { FileX2, LoaderCircle } from 'lucide-react'
import type { KeyboardEvent, ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'

/** The classes of every card in a message, also of cards that render their own outer element. */
export const MESSAGE_CARD_CLASS = 'w-full min-w-0 rounded-card p-3 text-sm text-foreground wrap-anywhere'

export const MESSAGE_CARD_CLICKABLE_CLASS = 'cursor-pointer transition-colors hover:border-primary-line'

interface MessageCardShellProps {
  loading?: boolean
  /** The record was deleted: the card says so instead of showing its content. */
  deleted?: boolean
  className?: string
  onClick?: () => void
  /**
   * Needed if the card contains buttons or links, because the card can't be a button itself then. Tells users of screen
   * readers what a click on the card does, such as "打开". False if one of the buttons inside does the same.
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
    // Ignores keys that are pressed on a button inside the card.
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
        // This invisible button lets keyboards and screen readers open the card: its click bubbles up to the card.
        // Mouse clicks pass through it.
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

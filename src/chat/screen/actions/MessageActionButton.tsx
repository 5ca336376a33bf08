import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface MessageActionButtonProps {
  label: string
  title?: string
  /** Stands under the icon: the button is one of a message's menu. */
  caption?: string
  isPressed?: boolean
  isBusy?: boolean
  isDestructive?: boolean
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

/** One of the icons under a reply, or in a message's menu. */
export const MessageActionButton = ({
  label,
  title = label,
  caption,
  isPressed,
  isBusy,
  isDestructive,
  disabled,
  onClick,
  children,
}: MessageActionButtonProps) => (
  <button
    type="button"
    aria-label={label}
    title={title}
    aria-pressed={isPressed}
    aria-busy={isBusy}
    disabled={disabled}
    onClick={(event) => {
      // The message around it has taps of its own.
      event.stopPropagation()
      onClick()
    }}
    className={cn(
      'ui-control relative grid place-items-center rounded-inner',
      caption
        ? 'min-h-touch min-w-12 content-center gap-1 px-1.5 py-1 text-2xs hover:bg-fill-hover [&_svg]:size-5'
        : 'size-8 text-muted-foreground after:absolute after:-inset-1.5 hover:bg-fill',
      // Some palettes have an accent as dark as their text.
      isPressed && 'text-primary [&_svg]:fill-current',
      isDestructive && 'text-destructive',
    )}
  >
    {children}
    {caption}
  </button>
)

import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface MessageActionButtonProps {
  label: string
  title?: string
  /** Text under the icon, for a button in a message's menu. */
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
      // Otherwise the message around the button would handle the tap too.
      event.stopPropagation()
      onClick()
    }}
    className={cn(
      'ui-control relative grid place-items-center rounded-inner',
      caption
        ? 'min-h-touch min-w-12 content-center gap-1 px-1.5 py-1 text-2xs hover:bg-fill-hover [&_svg]:size-5'
        : 'size-8 text-muted-foreground after:absolute after:-inset-1.5 hover:bg-fill',
      // The icon is filled too, because in some themes the accent colour is as dark as the text.
      isPressed && 'text-primary [&_svg]:fill-current',
      isDestructive && 'text-destructive',
    )}
  >
    {children}
    {caption}
  </button>
)

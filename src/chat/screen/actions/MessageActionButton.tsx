import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface MessageActionButtonProps {
  label: string
  isPressed: boolean
  isBusy?: boolean
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

/** One of the quiet icons under a reply. */
export const MessageActionButton = ({
  label,
  isPressed,
  isBusy,
  disabled,
  onClick,
  children,
}: MessageActionButtonProps) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    aria-pressed={isPressed}
    aria-busy={isBusy}
    disabled={disabled}
    onClick={(event) => {
      // The message around it has taps of its own.
      event.stopPropagation()
      onClick()
    }}
    className={cn(
      'ui-control relative grid size-8 place-items-center rounded-inner after:absolute after:-inset-y-1.5 after:inset-x-0 hover:bg-fill',
      isPressed ? 'text-primary' : 'text-muted-foreground',
    )}
  >
    {children}
  </button>
)

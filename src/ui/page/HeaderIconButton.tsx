import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

/** For menu triggers and links that must look like header buttons: 36 px wide, with a touch target of 44 px. */
export const HEADER_ICON_BUTTON_CLASS =
  'relative inline-grid size-9 shrink-0 place-items-center rounded-inner text-foreground transition-colors ' +
  'after:absolute after:-inset-1 hover:bg-fill disabled:cursor-not-allowed disabled:opacity-50 [&_svg]:size-5'

interface HeaderIconButtonProps {
  onClick?: () => void
  ariaLabel: string
  title?: string
  testId?: string
  className?: string
  /** For a button that shows and hides other content: whether this content is visible. */
  ariaExpanded?: boolean
  busy?: boolean
  disabled?: boolean
  children: ReactNode
}

export function HeaderIconButton(props: HeaderIconButtonProps) {
  const { ariaLabel, title, testId, className, busy = false, disabled = false, children } = props
  return (
    <button
      type="button"
      data-slot="header-icon-button"
      data-testid={testId}
      aria-label={ariaLabel}
      aria-busy={busy}
      aria-expanded={props.ariaExpanded}
      title={title}
      disabled={busy || disabled}
      onClick={() => props.onClick?.()}
      className={cn(HEADER_ICON_BUTTON_CLASS, className)}
    >
      {children}
    </button>
  )
}

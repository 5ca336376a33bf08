/*
 * Renders one button with an icon, a label and an optional second line. It holds no state: the
 * caller decides what a click does and whether the option is disabled.
 */
import type { LucideIcon } from 'lucide-react'
import { cn } from '@/ui/cn'

interface ActionSheetOptionProps {
  icon: LucideIcon
  label: string
  /** Says what the option does, or why it can't be done now. */
  hint?: string
  onClick: () => void
  /**
   * Colours the icon and label only; asking for confirmation is left to `onClick`.
   */
  destructive?: boolean
  /**
   * The native attribute blocks clicks and keyboard activation, while the hint stays visible and
   * can give the reason.
   */
  disabled?: boolean
}

/** One action in an action sheet. */
export const ActionSheetOption = (props: ActionSheetOptionProps) => {
  const { icon: Icon, label, hint, onClick, destructive = false, disabled = false } = props
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className="ui-control flex min-h-row w-full items-center gap-3 rounded-control px-2 py-2 text-left hover:bg-fill disabled:pointer-events-none"
    >
      <Icon
        size={20}
        strokeWidth={1.75}
        aria-hidden
        className={cn('shrink-0', destructive && 'text-destructive', disabled && 'text-muted-foreground')}
      />
      <span className="min-w-0">
        <span className={cn('block', destructive && 'text-destructive', disabled && 'text-muted-foreground')}>
          {label}
        </span>
        {hint && <span className="block text-xs text-muted-foreground">{hint}</span>}
      </span>
    </button>
  )
}

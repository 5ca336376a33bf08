import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Checkbox } from '@/ui/form/Checkbox'

interface RecordRowProps {
  /** The accessible name of the button that opens the record. */
  label: string
  disabled: boolean
  onOpen: () => void
  className?: string
  children: ReactNode
}

/** A row that opens its record wherever it is clicked, except on its `DoneBox`. */
export const RecordRow = ({ label, disabled, onOpen, className, children }: RecordRowProps) => (
  <li className="relative border-border px-4 py-3 text-sm transition-colors not-first:border-t hover:bg-fill">
    <button
      type="button"
      aria-label={label}
      disabled={disabled}
      onClick={onOpen}
      className="absolute inset-0 -outline-offset-2"
    />
    <div className={cn('pointer-events-none relative', className)}>{children}</div>
  </li>
)

interface DoneBoxProps {
  label: string
  /** Visible text beside the checkbox. */
  text?: string
  checked: boolean
  disabled: boolean
  onToggle: (checked: boolean) => void
}

export const DoneBox = ({ label, text, checked, disabled, onToggle }: DoneBoxProps) => (
  <span className="pointer-events-auto flex shrink-0 items-center gap-2 text-xs text-muted-foreground">
    {text}
    <Checkbox
      aria-label={label}
      checked={checked}
      disabled={disabled}
      onCheckedChange={(next) => onToggle(next === true)}
    />
  </span>
)

import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

export const ROW_TONES = {
  primary: 'bg-primary-soft text-primary',
  warning: 'bg-warning-soft text-warning',
  news: 'bg-destructive-soft text-destructive',
}

interface SidebarRowProps {
  /** The icon, picture or letter in the circle at the left. */
  mark: ReactNode
  tone?: keyof typeof ROW_TONES
  title: ReactNode
  preview: string
  time: string
  /** Shown below the time, for example a badge. */
  state?: ReactNode
  onClick: () => void
  'data-task-id'?: string
  'data-unread'?: boolean
}

/** A row for a task, a group or a message: title, preview, time and state. */
export function SidebarRow({ mark, tone = 'primary', title, preview, time, state, ...rest }: SidebarRowProps) {
  return (
    <button
      type="button"
      {...rest}
      className="relative flex w-full items-center gap-3 px-4 py-2.5 text-left -outline-offset-2 transition-colors before:absolute before:top-0 before:right-0 before:left-16 before:h-px before:bg-border first:before:hidden hover:bg-fill"
    >
      <span className={cn('relative grid size-9 shrink-0 place-items-center rounded-full', ROW_TONES[tone])}>
        {mark}
      </span>
      <span className="min-w-0 grow">
        <span className="block truncate text-sm">{title}</span>
        <span className="block truncate text-xs text-muted-foreground">{preview}</span>
      </span>
      <span className="flex shrink-0 flex-col items-end gap-1 text-xs text-muted-foreground tabular-nums">
        {time}
        {state}
      </span>
    </button>
  )
}

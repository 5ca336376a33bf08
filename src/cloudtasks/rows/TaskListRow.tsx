/*
 * Draws one task as a single large button: a status tile on the left, then the title line with
 * badges, and optional lines for meta and detail. jobStatusLook supplies the icon, label and tone
 * for the status, and useLongPress the handlers for holding. Dimming a past task and outlining the
 * keyboard selection are independent, so both can apply at once.
 */
import { Pin } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { jobStatusLook } from './jobStatusLook'
import { useLongPress } from './longPress'

export interface TaskListRowProps {
  /** Identifies the row for keyboard navigation. */
  id: string
  status: string
  title: string
  /** Shown after the title, for example the number of the round. */
  titleSuffix?: ReactNode
  /**
   * Cut off at the end of one line, unlike `detail`, which can wrap.
   */
  meta?: ReactNode
  /**
   * Like the other slots, it sits inside a button, so it must not contain buttons or links of its
   * own.
   */
  detail?: ReactNode
  /**
   * Stands at the right edge and doesn't shrink; a long title is truncated instead.
   */
  badges?: ReactNode
  pinned?: boolean
  /** Finished and already viewed: the row is less prominent. */
  isPast?: boolean
  /** Selected with the keyboard. */
  isActive?: boolean
  onOpen: () => void
  /** Called on a long press or a right click. */
  onHold?: () => void
}

/** One row in a list of tasks: its status, title and details. */
export function TaskListRow(props: TaskListRowProps) {
  const { id, status, title, titleSuffix, meta, detail, badges, pinned, isPast, isActive, onOpen, onHold } = props
  const { icon: Icon, label, tone, spins } = jobStatusLook(status)
  // Called even without `onHold`, because hooks must run on every render. The handlers are spread
  // after onClick below, so one of the same name would replace it.
  const press = useLongPress(onHold)
  return (
    <Surface
      as="button"
      type="button"
      data-list-row-id={id}
      onClick={onOpen}
      {...press}
      className={cn(
        'ui-pressable flex w-full items-stretch gap-3 rounded-card bg-card p-2 text-left transition-colors select-none [-webkit-touch-callout:none] hover:border-input',
        isActive && 'border-primary-line',
      )}
    >
      <span
        className={cn(
          'grid min-h-12 w-14 shrink-0 place-content-center justify-items-center gap-0.5 rounded-inner text-2xs',
          tone,
          isPast && 'bg-fill',
        )}
      >
        <Icon size={20} strokeWidth={1.75} aria-hidden className={cn(spins && 'animate-spin')} />
        <span className={cn('max-w-13 text-center text-balance', isPast && 'text-muted-foreground')}>{label}</span>
      </span>
      <span className="min-w-0 grow self-center py-0.5">
        <span className="flex min-w-0 items-center gap-2">
          {pinned && <PinnedBadge />}
          <span className={cn('min-w-0 truncate md:text-sm', isPast ? 'text-muted-foreground' : 'font-semibold')}>
            {title}
          </span>
          {titleSuffix}
          {badges && <span className="ml-auto flex shrink-0 items-center gap-2 pr-1 text-xs">{badges}</span>}
        </span>
        {meta && <span className="mt-0.5 block truncate text-xs text-muted-foreground tabular-nums">{meta}</span>}
        {detail && <span className="mt-1.5 block text-sm">{detail}</span>}
      </span>
    </Surface>
  )
}

/**
 * The icon is hidden from screen readers, which read the word beside it.
 */
const PinnedBadge = () => (
  <span className="inline-flex shrink-0 items-center gap-0.5 rounded-full bg-primary-soft px-2 text-2xs leading-4.5 text-primary">
    <Pin size={11} aria-hidden />
    置顶
  </span>
)

/*
 * Renders a header button and, below it, a panel that exists only while the section is open. The
 * caller keeps the open state: a click just calls `onToggle`, and nothing changes until `isOpen`
 * does.
 */
import { ChevronDown } from 'lucide-react'
import { useId, type ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface InboxSectionProps {
  /** An icon in a single colour, like those of the other sections. */
  icon: ReactNode
  label: string
  summary: string
  isOpen: boolean
  onToggle: () => void
  /**
   * Unmounted when the section closes, so state kept inside them is lost.
   */
  children: ReactNode
}

/** A section of the task list that opens in place. */
export function InboxSection({ icon, label, summary, isOpen, onToggle, children }: InboxSectionProps) {
  // Links the button to its panel through aria-controls and stays unique when several sections are
  // on the page.
  const id = useId()
  return (
    <div className="border-t border-border first:border-t-0">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={onToggle}
        className="flex min-h-row w-full items-center gap-3 px-3 py-3 text-left -outline-offset-2 hover:bg-fill"
      >
        <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-fill">{icon}</span>
        <span className="min-w-0 flex-1">
          <span className="block md:text-sm">{label}</span>
          <span className="block truncate text-xs text-muted-foreground tabular-nums">{summary}</span>
        </span>
        <ChevronDown size={18} aria-hidden className={cn('shrink-0 text-muted-foreground', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div id={id} className="pr-3 pb-3 pl-14.5">
          {children}
        </div>
      )}
    </div>
  )
}

import { ChevronRight } from 'lucide-react'

interface ArchiveButtonProps {
  /** The accessible name. It says what is archived, for users who don't see the list around the button. */
  label: string
  text?: string
  count: number
  onClick: () => void
}

export const ArchiveButton = ({ label, text = label, count, onClick }: ArchiveButtonProps) => (
  <button
    type="button"
    aria-label={`查看${label}${count ? `（${count} 个）` : ''}`}
    onClick={onClick}
    className="ui-control relative -my-1 ml-auto flex h-control-sm items-center gap-1 rounded-inner px-1 text-sm text-muted-foreground tabular-nums after:absolute after:inset-x-0 after:-inset-y-1 hover:text-foreground"
  >
    {text}
    {count > 0 && <span>{count}</span>}
    <ChevronRight size={16} aria-hidden />
  </button>
)

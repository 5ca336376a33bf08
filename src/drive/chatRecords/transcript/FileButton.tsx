/*
 * Shows a file's name, shortened if necessary, as a button with an optional size. While `isBusy`
 * is set, a spinner replaces the icon and the button is disabled, so a second click can't open the
 * file again. An invisible `after` element extends the clickable area above and below.
 */
import { ArrowUpRight, FileText } from 'lucide-react'
import { Spinner } from '@/ui/page/Spinner'

interface FileButtonProps {
  name: string
  title: string
  /**
   * Already formatted for display.
   */
  size?: string
  isBusy?: boolean
  /** The file opens inside the app, not in another one. */
  opensHere?: boolean
  onOpen: () => void
}

/** A file in a message bubble. */
export const FileButton = ({ name, title, size, isBusy = false, opensHere = true, onOpen }: FileButtonProps) => (
  <button
    type="button"
    title={title}
    disabled={isBusy}
    onClick={onOpen}
    className="relative flex min-h-8 max-w-full items-center gap-2 text-left text-sm after:absolute after:inset-x-0 after:-inset-y-2"
  >
    {isBusy ? <Spinner className="size-4" label="正在读取" /> : <FileText size={18} aria-hidden className="shrink-0" />}
    <span className="min-w-0 truncate">{name}</span>
    {size && <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{size}</span>}
    {opensHere && <ArrowUpRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />}
  </button>
)

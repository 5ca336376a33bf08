/*
 * Draws a box with a lock, an optional filename and a hint where the content can be viewed.
 */
import { Lock } from 'lucide-react'
import { cn } from '@/ui/cn'

interface PrivateContentPlaceholderProps {
  filename?: string
  className?: string
  /**
   * In pixels. A given height is fixed, and 0 counts as given; without one, the box is at least 76
   * high and grows with its content.
   */
  height?: number
}

/** Shown in place of media that were moved into the vault. */
export const PrivateContentPlaceholder = ({ filename, className, height }: PrivateContentPlaceholderProps) => (
  <div
    style={height === undefined ? { minHeight: 76 } : { height }}
    className={cn(
      'flex max-w-full flex-col items-center justify-center gap-0.5 rounded-card bg-fill px-4 py-2 text-sm',
      className,
    )}
  >
    <span className="flex items-center gap-1.5">
      <Lock size={15} aria-hidden />
      隐私内容
    </span>
    {filename && <span className="max-w-full truncate text-xs text-muted-foreground">{filename}</span>}
    <span className="text-2xs text-muted-foreground">去隐私空间查看</span>
  </div>
)

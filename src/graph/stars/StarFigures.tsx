/*
 * Lays out labelled figures in three columns, with each label first in the markup for screen
 * readers but shown below its value.
 */
import { cn } from '@/ui/cn'

interface StarFiguresProps {
  /**
   * Labels serve as React keys, so they must differ. Without a `color`, the value inherits the
   * text colour.
   */
  figures: readonly { label: string; value: string; color?: string }[]
  className?: string
}

/** Three numbers with their labels, side by side and separated by thin lines. */
export const StarFigures = ({ figures, className }: StarFiguresProps) => (
  <dl className={cn('grid grid-cols-3 text-center tabular-nums', className)}>
    {figures.map(({ label, value, color }) => (
      <div key={label} className="flex flex-col-reverse border-border not-first:border-l">
        <dt className="text-xs text-muted-foreground">{label}</dt>
        <dd className="text-xl font-semibold" style={{ color }}>
          {value}
        </dd>
      </div>
    ))}
  </dl>
)

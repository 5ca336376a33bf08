import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface HeaderTitleProps {
  title: ReactNode
  subtitle?: ReactNode
  /**
   * "center" is the middle of the bar, if the elements at both sides leave enough room. "flow" is the middle of the
   * room between these elements.
   */
  align: 'start' | 'center' | 'flow'
  className?: string
}

/**
 * Classes of the elements at both sides of a centred title. Both sides get the same width, so that the title is in the
 * middle of the bar. Beside a long title they are only as wide as their buttons.
 */
export const HEADER_SIDE = 'flex min-w-max shrink-0 grow basis-0 items-center gap-1'

export function HeaderTitle({ title, subtitle, align, className }: HeaderTitleProps) {
  return (
    <div
      className={cn(
        'min-w-0 text-lg leading-5.5',
        align !== 'center' && 'grow',
        align !== 'start' && 'text-center',
        className,
      )}
    >
      <h1 className="truncate font-semibold">{title}</h1>
      {subtitle && <p className="truncate text-2xs text-muted-foreground">{subtitle}</p>}
    </div>
  )
}

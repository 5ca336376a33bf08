import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface HeaderTitleProps {
  title: ReactNode
  subtitle?: ReactNode
  /** "center" keeps to the middle of the bar while HEADER_SIDEs leave it room; "flow" is centred in what they leave. */
  align: 'start' | 'center' | 'flow'
  className?: string
}

/** What stands at either side of a title in the middle: as wide as the other side, unless the title needs the room. */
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

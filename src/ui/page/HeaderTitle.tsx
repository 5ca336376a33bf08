import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface HeaderTitleProps {
  title: ReactNode
  subtitle?: ReactNode
  /** "center" lies over the middle of the bar, whatever stands at its sides; "flow" is centred in what they leave. */
  align: 'start' | 'center' | 'flow'
  className?: string
}

export function HeaderTitle({ title, subtitle, align, className }: HeaderTitleProps) {
  return (
    <div
      className={cn(
        'min-w-0 text-lg leading-5.5',
        align !== 'center' && 'grow',
        align === 'start' ? 'flex flex-wrap items-baseline gap-x-2' : 'text-center',
        align === 'center' && 'pointer-events-none absolute inset-x-0 mx-auto w-fit',
        className,
      )}
    >
      <h1 className="truncate font-semibold">{title}</h1>
      {subtitle && <p className="truncate text-2xs text-muted-foreground">{subtitle}</p>}
    </div>
  )
}

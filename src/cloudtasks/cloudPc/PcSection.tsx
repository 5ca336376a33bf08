import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

/** Grid columns for a row of numbers. The third one is aligned with the right column of the other sections. */
export const SHARED_MIDDLE = 'md:grid-cols-[calc(25%+0.5rem)_calc(25%+0.5rem)_calc(25%-0.5rem)_auto]'

interface PcSectionProps {
  title: string
  aside: string
  /** The accessible name, if it differs from the title. */
  label?: string
  /** Spans both columns in a wide window. */
  isWide?: boolean
  className?: string
  children: ReactNode
}

/** A titled section of the cloud PC page, with a line above it. */
export const PcSection = ({ title, aside, label = title, isWide, className, children }: PcSectionProps) => (
  <section
    aria-label={label}
    className={cn('mt-4 border-t border-border pt-3.5 md:mt-6 md:pt-4.5', isWide && 'md:col-span-2', className)}
  >
    <h3 className="flex gap-1 pb-2 text-sm font-semibold">
      {title}
      <small className="text-xs leading-5.5 font-normal text-muted-foreground">· {aside}</small>
    </h3>
    {children}
  </section>
)

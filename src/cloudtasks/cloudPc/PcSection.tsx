import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

/** For a row of figures: the third one begins where the right half of the other sections does. */
export const SHARED_MIDDLE = 'md:grid-cols-[calc(25%+0.5rem)_calc(25%+0.5rem)_calc(25%-0.5rem)_auto]'

interface PcSectionProps {
  title: string
  aside: string
  /** Its name, if that is more than the title. */
  label?: string
  /** Takes the whole width of a wide window. */
  isWide?: boolean
  className?: string
  children: ReactNode
}

/** A part of the cloud PC's page, under a hairline. */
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

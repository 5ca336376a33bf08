import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

/** A small label after the name of a course or step, for example its category. */
export const KindTag = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span className={cn('max-w-1/2 shrink-0 truncate text-xs font-normal text-muted-foreground', className)}>
    {children}
  </span>
)

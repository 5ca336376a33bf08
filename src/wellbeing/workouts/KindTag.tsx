import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

/** What kind of course or step it is, in a quiet word behind its name. */
export const KindTag = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span className={cn('max-w-1/2 shrink-0 truncate text-xs font-normal text-muted-foreground', className)}>
    {children}
  </span>
)

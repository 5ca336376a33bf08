import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

/** One component of the kit: its name, and its states side by side. */
export const Sample = ({ name, className, children }: { name: string; className?: string; children: ReactNode }) => (
  <section className="min-w-0">
    <h3 className="px-1 pb-2 text-xs text-muted-foreground">{name}</h3>
    <div className={cn('flex flex-wrap items-center gap-2.5', className)}>{children}</div>
  </section>
)

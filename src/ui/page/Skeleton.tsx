import { cn } from '@/ui/cn'

/** A block in the shape of what comes. The caller gives its size. */
export function Skeleton({ className }: { className?: string }) {
  return <div aria-hidden="true" data-slot="skeleton" className={cn('animate-breathe rounded-md bg-fill', className)} />
}

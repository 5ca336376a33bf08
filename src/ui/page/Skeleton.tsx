import { cn } from '@/ui/cn'

/** A grey block in place of content that is still loading. The caller sets its size. */
export function Skeleton({ className }: { className?: string }) {
  return <div aria-hidden="true" data-slot="skeleton" className={cn('animate-breathe rounded-md bg-fill', className)} />
}

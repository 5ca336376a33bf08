import { cn } from '@/ui/cn'
import { Skeleton } from '@/ui/page/Skeleton'

/** Stands for a first card that is on its way, and says so. The caller gives its height. */
export const LoadingBlock = ({ text, className }: { text: string; className: string }) => (
  <div role="status" className={cn('relative grid place-items-center text-sm text-muted-foreground', className)}>
    <Skeleton className="absolute inset-0 rounded-card" />
    {text}
  </div>
)

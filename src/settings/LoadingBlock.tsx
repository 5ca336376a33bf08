import { cn } from '@/ui/cn'
import { Skeleton } from '@/ui/page/Skeleton'

/** A placeholder with a text, shown in place of a card that is loading. Pass its height in `className`. */
export const LoadingBlock = ({ text, className }: { text: string; className: string }) => (
  <div role="status" className={cn('relative grid place-items-center text-sm text-muted-foreground', className)}>
    <Skeleton className="absolute inset-0 rounded-card" />
    {text}
  </div>
)

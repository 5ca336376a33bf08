import { LoaderCircle } from 'lucide-react'
import { cn } from '@/ui/cn'

/** For under a second of waiting. Longer waits get a skeleton in the shape of what comes. */
export function Spinner({ className, label = '正在加载' }: { className?: string; label?: string }) {
  return (
    // Margins centre no inline box, and it would lie at the left edge.
    <span
      role="status"
      aria-label={label}
      className={cn('inline-grid size-5 [&.m-auto]:grid [&.mx-auto]:grid', className)}
    >
      <LoaderCircle className="size-full animate-spin" />
    </span>
  )
}

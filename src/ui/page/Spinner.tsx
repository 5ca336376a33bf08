import { LoaderCircle } from 'lucide-react'
import { cn } from '@/ui/cn'

/** For waits of less than a second. For longer ones use a skeleton. */
export function Spinner({ className, label = '正在加载' }: { className?: string; label?: string }) {
  return (
    // `m-auto` and `mx-auto` don't centre an inline element, so with these classes the spinner becomes a block.
    <span
      role="status"
      aria-label={label}
      className={cn('inline-grid size-5 [&.m-auto]:grid [&.mx-auto]:grid', className)}
    >
      <LoaderCircle className="size-full animate-spin" />
    </span>
  )
}

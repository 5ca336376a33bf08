import { LoaderCircle } from 'lucide-react'
import { cn } from '@/ui/cn'

/** For under a second of waiting. Longer waits get a skeleton in the shape of what comes. */
export function Spinner({ className, label = '正在加载' }: { className?: string; label?: string }) {
  return (
    <span role="status" aria-label={label} className={cn('inline-grid size-5', className)}>
      <LoaderCircle className="size-full animate-spin" />
    </span>
  )
}

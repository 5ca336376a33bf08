import { CircleAlert } from 'lucide-react'

/** Shows why the last connection attempt failed. */
export const FailureLine = ({ children }: { children: string }) => (
  <p className="flex items-start gap-1.5 text-xs text-destructive">
    <CircleAlert className="mt-px size-4 shrink-0" aria-hidden />
    <span className="line-clamp-2 wrap-anywhere">{children}</span>
  </p>
)

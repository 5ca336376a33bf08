/*
 * Renders a small pill with the letters "AI". Its label and tooltip hold the full sentence with
 * the assistant's name, which `role="img"` offers to screen readers.
 */
import { useAssistantName } from '@/services/assistantName'
import { cn } from '@/ui/cn'

/** Marks a diary that the assistant has written. */
export function AiBadge({ className }: { className?: string }) {
  const name = useAssistantName()
  const label = `本日记由${name}整理生成`
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={cn(
        'inline-flex h-5 shrink-0 items-center rounded-inner bg-primary-soft px-1.5 text-2xs font-semibold text-primary',
        className,
      )}
    >
      AI
    </span>
  )
}

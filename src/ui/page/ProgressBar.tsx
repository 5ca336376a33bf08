import { cn } from '@/ui/cn'

interface ProgressBarProps {
  /** A percentage; what lies outside of 0 to 100 is drawn as the nearer end. */
  value: number
  ariaLabel: string
  className?: string
  /** For a colour that says something, or a shape beside the usual. */
  barClassName?: string
}

export function ProgressBar({ value, ariaLabel, className, barClassName }: ProgressBarProps) {
  const shown = Math.min(100, Math.max(0, value || 0))
  return (
    <div
      role="progressbar"
      aria-label={ariaLabel}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(shown)}
      className={cn('h-1.5 overflow-hidden rounded-full bg-fill-hover', className)}
    >
      <div
        className={cn('h-full rounded-full bg-primary transition-transform duration-base', barClassName)}
        style={{ transform: `translateX(${shown - 100}%)` }}
      />
    </div>
  )
}

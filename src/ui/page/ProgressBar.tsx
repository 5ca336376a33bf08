import { cn } from '@/ui/cn'

interface ProgressBarProps {
  /** A percentage. Values outside of 0 to 100 are clamped. */
  value: number
  ariaLabel: string
  className?: string
  /** Classes for the filled part of the bar, for example another colour. */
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

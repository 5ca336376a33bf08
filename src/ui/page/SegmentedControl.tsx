import { cn } from '@/ui/cn'

interface SegmentedControlProps<Value extends string> {
  options: readonly { value: Value; label: string }[]
  value: Value
  onChange: (value: Value) => void
  ariaLabel: string
  disabled?: boolean
  className?: string
}

/** A row of buttons, one of which is selected: for two or three modes of one view, or the levels of one setting. */
export function SegmentedControl<Value extends string>(props: SegmentedControlProps<Value>) {
  return (
    <div
      role="group"
      aria-label={props.ariaLabel}
      data-keep-clear
      className={cn('flex rounded-control bg-fill p-[3px]', props.className)}
    >
      {props.options.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          aria-pressed={value === props.value}
          disabled={props.disabled}
          onClick={() => props.onChange(value)}
          className={cn(
            'relative h-8.5 grow disabled:cursor-not-allowed basis-0 rounded-[calc(var(--control-radius)-3px)] px-3.5 text-sm whitespace-nowrap transition-colors',
            'after:absolute after:inset-x-0 after:-inset-y-[7px]',
            value === props.value
              ? 'bg-thumb font-semibold shadow-[0_1px_2px_rgb(0_0_0/.12)]'
              : 'text-muted-foreground enabled:hover:text-foreground',
          )}
        >
          {label}
        </button>
      ))}
    </div>
  )
}

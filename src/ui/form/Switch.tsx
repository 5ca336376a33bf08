import { cn } from '../cn'

interface SwitchProps {
  checked: boolean
  onCheckedChange: (checked: boolean) => void
  disabled?: boolean
  className?: string
  id?: string
  'aria-label'?: string
  'aria-labelledby'?: string
}

/** On or off at once. It shows what it is told and keeps nothing itself. */
export function Switch({ checked, onCheckedChange, disabled = false, className, ...rest }: SwitchProps) {
  return (
    <button
      data-slot="switch"
      type="button"
      role="switch"
      aria-checked={checked}
      disabled={disabled}
      onClick={() => onCheckedChange(!checked)}
      className={cn(
        'ui-control ui-pressable relative inline-flex h-6 w-11 shrink-0 items-center rounded-full border-2 border-transparent',
        "after:absolute after:-inset-x-0.5 after:-inset-y-3 after:content-['']",
        checked ? 'bg-primary' : 'bg-input',
        className,
      )}
      {...rest}
    >
      <span
        className={cn(
          'size-5 rounded-full bg-white shadow-[0_0_0_.5px_rgb(0_0_0/.3),0_1px_3px_rgb(0_0_0/.4)] transition-transform duration-fast',
          checked && 'translate-x-5',
        )}
      />
    </button>
  )
}

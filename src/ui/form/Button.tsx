import { LoaderCircle } from 'lucide-react'
import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '../cn'
import { TOUCH_AREA } from './touchArea'

const VARIANTS = {
  /** The one main action of a view. */
  default: 'bg-action text-action-foreground hover:bg-action-hover',
  secondary: 'bg-fill hover:bg-fill-hover',
  outline: 'border border-input hover:bg-fill',
  ghost: 'hover:bg-fill',
  link: 'px-2 text-primary hover:bg-fill',
  destructive: 'bg-destructive-soft text-destructive hover:shadow-[inset_0_0_0_1px]',
}

const SIZES = {
  default: 'h-control px-4.5 rounded-control text-sm',
  lg: 'h-12 px-6 rounded-control text-sm',
  sm: 'h-control-sm px-3 rounded-inner text-sm',
  xs: 'h-7 px-2.5 rounded-inner text-xs',
  icon: 'size-control rounded-control',
  'icon-sm': 'size-9 rounded-inner',
}

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANTS
  size?: keyof typeof SIZES
  /** The action is running: the button shows a spinner and can't be pressed again. */
  busy?: boolean
  /** Renders the child element, for example a link, with the look of a button. */
  asChild?: boolean
}

export function Button({
  variant = 'default',
  size = 'default',
  busy = false,
  asChild = false,
  disabled,
  className,
  children,
  ...rest
}: ButtonProps) {
  const look = {
    'data-slot': 'button',
    // Floating elements keep clear of elements with this attribute, so they never cover the main button.
    'data-keep-clear': variant === 'default' || undefined,
    className: cn(
      'ui-control ui-pressable inline-flex shrink-0 items-center justify-center gap-1.5 font-semibold whitespace-nowrap select-none',
      TOUCH_AREA,
      SIZES[size],
      VARIANTS[variant],
      className,
    ),
    ...rest,
  }
  if (asChild) return <Slot.Root {...look}>{children}</Slot.Root>
  return (
    <button type="button" disabled={disabled || busy} aria-busy={busy || undefined} {...look}>
      {busy && <LoaderCircle size={16} className="animate-spin" aria-hidden />}
      {children}
    </button>
  )
}

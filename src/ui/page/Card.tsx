import type { ComponentPropsWithRef, KeyboardEvent } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'

/** A sheet of paper on the page. With `onClick` the whole card is a button, for the keyboard too. */
export function Card({ className, onClick, ...rest }: ComponentPropsWithRef<'div'>) {
  const asButton = onClick && {
    role: 'button',
    tabIndex: 0,
    onClick,
    onKeyDown: (event: KeyboardEvent<HTMLDivElement>) => {
      // Keys pressed inside belong to the control that has the focus.
      if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
      event.preventDefault()
      event.currentTarget.click()
    },
  }
  return (
    <Surface
      data-slot="card"
      {...asButton}
      {...rest}
      className={cn(
        'rounded-card p-card text-sm',
        onClick && 'ui-pressable cursor-pointer transition-colors hover:border-input',
        className,
      )}
    />
  )
}

export const CardHeader = ({ className, ...rest }: ComponentPropsWithRef<'div'>) => (
  <div {...rest} className={cn('mb-3 flex min-w-0 items-center justify-between gap-2', className)} />
)

export const CardTitle = ({ className, ...rest }: ComponentPropsWithRef<'h3'>) => (
  <h3 {...rest} className={cn('min-w-0 truncate text-base font-semibold', className)} />
)

export const CardContent = ({ className, ...rest }: ComponentPropsWithRef<'div'>) => (
  <div {...rest} className={cn('min-w-0', className)} />
)

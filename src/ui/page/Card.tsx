import { useId, type ComponentPropsWithRef, type MouseEvent } from 'react'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'

const CONTROLS = 'a[href], button, input, select, textarea, label, summary, [role="button"], [role="menuitem"]'

/**
 * A card. With `onClick` the user can press it anywhere, also by keyboard. HTML allows no button inside another one, so
 * the card's own button lies behind its content, which may contain other buttons.
 */
export function Card({ className, onClick, children, ...rest }: ComponentPropsWithRef<'div'>) {
  const ownId = useId()
  const id = rest.id ?? ownId
  if (!onClick)
    return (
      <Surface data-slot="card" {...rest} className={cn('rounded-card p-card text-sm', className)}>
        {children}
      </Surface>
    )
  const press = (event: MouseEvent<HTMLDivElement>) => {
    const control = (event.target as Element).closest(CONTROLS)
    // React also passes on clicks from sheets and menus that were opened inside the card. Those must not press the
    // card.
    const isOnCard = event.currentTarget.contains(event.target as Element)
    if (isOnCard && (!control || control.hasAttribute('data-card-press') || !event.currentTarget.contains(control)))
      onClick(event)
  }
  return (
    <Surface
      data-slot="card"
      {...rest}
      id={id}
      onClick={press}
      className={cn(
        'ui-pressable relative cursor-pointer rounded-card p-card text-sm transition-colors hover:border-input',
        className,
      )}
    >
      <button
        type="button"
        data-card-press
        aria-labelledby={rest['aria-label'] ? undefined : id}
        aria-label={rest['aria-label']}
        className="pointer-events-none absolute inset-0 rounded-[inherit]"
      />
      {children}
    </Surface>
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

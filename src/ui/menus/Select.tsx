import { Check, ChevronDown } from 'lucide-react'
import { Select as Primitive } from 'radix-ui'
import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { cn } from '../cn'
import { MENU_CLASS, MENU_ITEM_CLASS } from './menuClasses'
import { stopClickPropagation, useMenuState } from './useMenuState'

interface SelectOption<Value extends string> {
  value: Value
  label: ReactNode
  disabled?: boolean
}

interface SelectProps<Value extends string> {
  value: Value | undefined
  options: readonly SelectOption<Value>[]
  onChange: (value: Value) => void
  placeholder?: string
  disabled?: boolean
  id?: string
  'aria-label'?: string
  className?: string
}

/** A field with a list of options, of which one can be selected. */
export function Select<Value extends string>(props: SelectProps<Value>) {
  const { value, options, onChange, placeholder = '请选择', disabled, className, ...labelled } = props
  const { closer, ...state } = useMenuState()
  return (
    <Primitive.Root
      value={value ?? ''}
      onValueChange={(next) => onChange(next as Value)}
      disabled={disabled}
      {...state}
      // Radix closes the list whenever the window's height changes, also when the phone's keyboard disappears. This
      // closing is ignored.
      onOpenChange={(next) => window.event?.type !== 'resize' && state.onOpenChange(next)}
    >
      {closer}
      <Primitive.Trigger
        {...labelled}
        onClick={stopClickPropagation}
        className={cn(
          'ui-control flex h-control w-full items-center gap-2 rounded-control border border-input bg-field px-3 text-left text-base data-placeholder:text-muted-foreground md:text-sm',
          className,
        )}
      >
        <span className="min-w-0 grow truncate">
          <Primitive.Value placeholder={placeholder} />
        </span>
        <ChevronDown size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          data-surface="overlay"
          position="popper"
          sideOffset={4}
          collisionPadding={8}
          onClick={stopClickPropagation}
          className={cn(
            MENU_CLASS,
            'max-h-(--radix-select-content-available-height) min-w-(--radix-select-trigger-width)',
          )}
        >
          <InertPage />
          <Primitive.Viewport>
            {options.map((option) => (
              <Primitive.Item
                key={option.value}
                value={option.value}
                disabled={option.disabled}
                className={MENU_ITEM_CLASS}
              >
                <span className="min-w-0 grow truncate">
                  <Primitive.ItemText>{option.label}</Primitive.ItemText>
                </span>
                <Primitive.ItemIndicator>
                  <Check aria-hidden className="text-primary" />
                </Primitive.ItemIndicator>
              </Primitive.Item>
            ))}
          </Primitive.Viewport>
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  )
}

/**
 * Makes the rest of the page inert while the list is open. Radix only hides it from screen readers, but its buttons and
 * fields could still get the focus.
 */
function InertPage() {
  const place = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const list = place.current!
    // Radix also renders a closed list, outside of the document, to know its options. The page then stays usable.
    if (!list.isConnected) return
    const rest = [...document.body.children].filter((part) => !part.contains(list) && !part.hasAttribute('inert'))
    for (const part of rest) part.toggleAttribute('inert', true)
    return () => rest.forEach((part) => part.removeAttribute('inert'))
  }, [])
  return <span ref={place} hidden />
}

import { useImperativeHandle, useLayoutEffect, useRef, type ComponentProps, type CSSProperties } from 'react'
import { cn } from '../cn'
import { unlessComposing } from './unlessComposing'

/** A multi-line text field that grows with its text, from `rows` lines up to the caller's `max-h-…` class. */
export function Textarea({ className, rows, style, onKeyDown, onFocus, ref, ...rest }: ComponentProps<'textarea'>) {
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current!)
  const wasFocused = useRef(false)
  // The caller may have changed the text, so the height is adjusted after every render.
  useLayoutEffect(() => fitToText(field.current!))
  // With `field-sizing: content` browsers ignore `rows`, so it is turned into a minimum height.
  const rowsHeight = rows && { '--rows-height': `calc(${rows}lh + 1rem + 2px)` }
  return (
    <textarea
      ref={field}
      data-slot="textarea"
      rows={rows}
      className={cn(
        'ui-control ui-field field-sizing-content min-h-[max(4rem,var(--rows-height,0px))] w-full resize-none rounded-control px-3 py-2 text-base tablet:text-sm',
        '[&::selection]:bg-primary [&::selection]:text-primary-foreground',
        'disabled:pointer-events-none aria-invalid:border-destructive',
        className,
      )}
      style={{ ...rowsHeight, ...style } as CSSProperties}
      onKeyDown={unlessComposing(onKeyDown)}
      onFocus={(event) => {
        // Only the first focus moves the caret. Otherwise it would also jump when the user returns to the window.
        if (!wasFocused.current) goToEnd(event.currentTarget)
        wasFocused.current = true
        onFocus?.(event)
      }}
      onInputCapture={({ currentTarget }) => fitToText(currentTarget)}
      {...rest}
    />
  )
}

/** Moves the caret behind the text. Browsers put it before the text when a field gets the focus for the first time. */
function goToEnd(field: HTMLTextAreaElement): void {
  if (!field.selectionEnd) field.setSelectionRange(field.value.length, field.value.length)
}

/** Sets the height by script in web views without `field-sizing`. */
function fitToText(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`
}

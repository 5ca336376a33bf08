import { useImperativeHandle, useLayoutEffect, useRef, type ComponentProps, type CSSProperties } from 'react'
import { cn } from '../cn'
import { afterComposing } from './afterComposing'

/** Lines of text; it grows with them, from `rows` lines on, up to the `max-h-…` that its caller gives. */
export function Textarea({ className, rows, style, onKeyDown, onFocus, ref, ...rest }: ComponentProps<'textarea'>) {
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current!)
  const wasFocused = useRef(false)
  // After every drawing, because the text may come from outside.
  useLayoutEffect(() => fitToText(field.current!))
  // Where the text decides the height, `rows` alone would count for nothing.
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
      onKeyDown={afterComposing(onKeyDown)}
      onFocus={(event) => {
        if (!wasFocused.current) goToEnd(event.currentTarget)
        // Browsers tell of it again when the window returns: by then the caret stands where the user has left it.
        wasFocused.current = true
        onFocus?.(event)
      }}
      onInputCapture={({ currentTarget }) => fitToText(currentTarget)}
      {...rest}
    />
  )
}

/** A field that opens with its text has the caret before it. */
function goToEnd(field: HTMLTextAreaElement): void {
  if (!field.selectionEnd) field.setSelectionRange(field.value.length, field.value.length)
}

/** For web views that can't do it by style alone. */
function fitToText(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`
}

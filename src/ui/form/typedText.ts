import type { ChangeEventHandler } from 'react'

/** Ends the one composition that is under way. */
let finish = (): void => undefined

/**
 * Hands on what a field holds once `clean` has taken out what doesn't belong there. An input method writes its letters
 * a second time when they change under it, so they are cleaned when it has ended.
 */
export const typedText =
  (clean: (text: string) => string, onChange: (text: string) => void): ChangeEventHandler<HTMLInputElement> =>
  ({ target: field, nativeEvent }) => {
    if (!(nativeEvent as InputEvent).isComposing) return onChange(cleanField(field, clean))
    // Browsers report no change then. The newest handler knows the form as it is.
    field.removeEventListener('compositionend', finish)
    finish = () => onChange(cleanField(field, clean))
    field.addEventListener('compositionend', finish, { once: true })
    onChange(field.value)
  }

/** A value that React changes by itself throws the caret to the end. Changed here, it stays behind what was typed. */
function cleanField(field: HTMLInputElement, clean: (text: string) => string): string {
  const { value, selectionStart } = field
  const text = clean(value)
  if (text !== value) {
    const caret = clean(value.slice(0, selectionStart ?? value.length)).length
    field.value = text
    field.setSelectionRange(caret, caret)
  }
  return text
}

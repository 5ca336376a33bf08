import type { ChangeEventHandler } from 'react'

/** The listener that cleans the field when the input method (IME) has finished the current word. */
let finish = (): void => undefined

/**
 * An `onChange` handler that uses `clean` to remove characters that aren't allowed, and passes on the rest. While an
 * input method (IME) is composing a word, the text isn't changed, because the input method would then insert its
 * letters a second time. The text is cleaned when the word is finished.
 */
export const cleanWhileTyping =
  (clean: (text: string) => string, onChange: (text: string) => void): ChangeEventHandler<HTMLInputElement> =>
  ({ target: field, nativeEvent }) => {
    if (!(nativeEvent as InputEvent).isComposing) return onChange(cleanField(field, clean))
    // Browsers fire no `input` event after a composition, so the text is cleaned at its end. Only the newest listener
    // is kept, because it knows the latest state of the form.
    field.removeEventListener('compositionend', finish)
    finish = () => onChange(cleanField(field, clean))
    field.addEventListener('compositionend', finish, { once: true })
    onChange(field.value)
  }

/**
 * When React sets another value, the caret jumps to the end. So the field is changed here first, and the caret stays
 * behind the typed text.
 */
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

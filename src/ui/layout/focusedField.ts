const TYPED_INTO = 'textarea, [contenteditable=""], [contenteditable="true"], [contenteditable="plaintext-only"]'
const WITHOUT_KEYBOARD = /^(button|checkbox|color|file|hidden|image|radio|range|reset|submit)$/

/** The focused text field, if there is one. On touch devices it opens the soft keyboard. */
export function focusedField(): HTMLElement | null {
  const element = document.activeElement
  if (!(element instanceof HTMLElement)) return null
  const isField =
    element instanceof HTMLInputElement ? !WITHOUT_KEYBOARD.test(element.type) : element.matches(TYPED_INTO)
  return isField ? element : null
}

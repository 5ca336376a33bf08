/**
 * What a field holds once `clean` has taken out what doesn't belong there. A value that React changes by itself throws
 * the caret to the end, so the field gets it here, and the caret stays behind what was typed.
 */
export function typedText(field: HTMLInputElement, clean: (text: string) => string): string {
  const { value, selectionStart } = field
  const text = clean(value)
  if (text !== value) {
    const caret = clean(value.slice(0, selectionStart ?? value.length)).length
    field.value = text
    field.setSelectionRange(caret, caret)
  }
  return text
}

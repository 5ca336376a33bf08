let field: EventTarget | null = null
if (typeof document !== 'undefined') {
  document.addEventListener('compositionstart', ({ target }) => (field = target), true)
  document.addEventListener('compositionend', () => (field = null), true)
}

const POLL_MS = 100

/**
 * Resolves once no input method is composing. Changing the text of a field during a composition would lose the word
 * that the user is typing.
 */
export async function whenCompositionEnds(): Promise<void> {
  // A field that is removed during a composition fires no `compositionend`. So the waiting also ends when the field has
  // lost the focus.
  while (field && field === document.activeElement) await new Promise((resolve) => setTimeout(resolve, POLL_MS))
}

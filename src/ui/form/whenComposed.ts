let field: EventTarget | null = null
if (typeof document !== 'undefined') {
  document.addEventListener('compositionstart', ({ target }) => (field = target), true)
  document.addEventListener('compositionend', () => (field = null), true)
}

const LOOKS_AGAIN_MS = 100

/** An input method loses the word that it is composing when a field gets other words: wait for its end. */
export async function whenComposed(): Promise<void> {
  // A field that is taken away meanwhile never tells of it.
  while (field && field === document.activeElement) await new Promise((resolve) => setTimeout(resolve, LOOKS_AGAIN_MS))
}

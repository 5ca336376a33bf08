/** Calls `onChange` when a media query starts or stops matching. Old web views only have `addListener`. */
export function watchMediaQuery(query: string, onChange: () => void): () => void {
  const list = window.matchMedia(query)
  if (typeof list.addEventListener === 'function') {
    list.addEventListener('change', onChange)
    return () => list.removeEventListener('change', onChange)
  }
  list.addListener(onChange)
  return () => list.removeListener(onChange)
}

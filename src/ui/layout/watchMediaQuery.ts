/** Tells when a media query begins or ceases to match. Old web views know only the older way to listen. */
export function watchMediaQuery(query: string, onChange: () => void): () => void {
  const list = window.matchMedia(query)
  if (typeof list.addEventListener === 'function') {
    list.addEventListener('change', onChange)
    return () => list.removeEventListener('change', onChange)
  }
  list.addListener(onChange)
  return () => list.removeListener(onChange)
}

const preloaded = new Set<string>()
const MAX_REMEMBERED = 300

/**
 * Loads a clip into the browser's cache before it is needed. Uses a request instead of an audio element, because web
 * views allow only a few dozen of these.
 */
export function preloadClip(url: string): void {
  if (preloaded.has(url)) return
  preloaded.add(url)
  for (const oldest of preloaded) {
    if (preloaded.size <= MAX_REMEMBERED) break
    preloaded.delete(oldest)
  }
  // The clips may be on a host without CORS headers. With `no-cors` the browser still loads and caches them.
  fetch(url, { mode: 'no-cors' })
    .then((answer) => answer.blob())
    .catch(() => preloaded.delete(url))
}

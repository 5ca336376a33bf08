const warmed = new Set<string>()
const MAX_REMEMBERED = 300

/**
 * Brings a clip into the browser's cache ahead of need. By a request and not by a player: web views refuse new
 * players after some dozens.
 */
export function warmClip(url: string): void {
  if (warmed.has(url)) return
  warmed.add(url)
  for (const oldest of warmed) {
    if (warmed.size <= MAX_REMEMBERED) break
    warmed.delete(oldest)
  }
  // Clips may lie on a host that lets a page play them but not read them.
  fetch(url, { mode: 'no-cors' })
    .then((answer) => answer.blob())
    .catch(() => warmed.delete(url))
}

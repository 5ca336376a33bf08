/** Host suffixes, each with a leading ".", separated by commas: the object storage and the app's own media hosts. */
const corsHostSuffixes = (): string[] =>
  (import.meta.env.VITE_CORS_MEDIA_HOSTS ?? '')
    .split(',')
    .map((suffix: string) => suffix.trim().toLowerCase())
    .filter(Boolean)

/** Whether a medium lies on a host that lets the app read its content. */
export function isCorsMediaHost(url: string | null | undefined): boolean {
  if (!url || !/^https?:/i.test(url)) return false
  try {
    const { hostname, origin } = new URL(url)
    // A server that serves the app and its media together: a page may always read what comes from its own place.
    if (origin === globalThis.location?.origin) return true
    return corsHostSuffixes().some((suffix) => hostname === suffix.slice(1) || hostname.endsWith(suffix))
  } catch {
    return false
  }
}

/**
 * The address for reading a medium's content; null for other hosts. Without its own address the browser
 * would answer from its cache with the copy of a plain image, which no canvas may read.
 */
export function withCorsParam(url: string | null | undefined): string | null {
  if (!url || !isCorsMediaHost(url)) return null
  if (/[?&]vl-cors(=|&|#|$)/.test(url)) return url
  const [address = '', ...fragment] = url.split(/(?=#)/)
  return `${address}${address.includes('?') ? '&' : '?'}vl-cors=1${fragment.join('')}`
}

/** Both values go to the image or video element. */
export function corsMediaSource(url: string): { src: string; crossOrigin?: 'anonymous' } {
  const marked = withCorsParam(url)
  return marked === null ? { src: url } : { src: marked, crossOrigin: 'anonymous' }
}

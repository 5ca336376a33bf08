/** The hosts whose pictures and videos the app can read. Each build sets them, for example to ".a.com,.b.com". */
const corsHostSuffixes = (): string[] =>
  (import.meta.env.VITE_CORS_MEDIA_HOSTS ?? '')
    .split(',')
    .map((suffix: string) => suffix.trim().toLowerCase())
    .filter(Boolean)

/** Whether a media file is on a host that allows the app to read its content. */
export function isCorsMediaHost(url: string | null | undefined): boolean {
  if (!url || !/^https?:/i.test(url)) return false
  try {
    const { hostname, origin } = new URL(url)
    // The server of the app may also serve its media. A page can always read files from its own origin.
    if (origin === globalThis.location?.origin) return true
    return corsHostSuffixes().some((suffix) => hostname === suffix.slice(1) || hostname.endsWith(suffix))
  } catch {
    return false
  }
}

/**
 * The URL for reading the content of a media file, or null for other hosts. The extra parameter prevents the browser
 * from using the response that it has cached for an image without `crossorigin`: a canvas can't read that response.
 */
export function withCorsParam(url: string | null | undefined): string | null {
  if (!url || !isCorsMediaHost(url)) return null
  if (/[?&]vl-cors(=|&|#|$)/.test(url)) return url
  const [address = '', ...fragment] = url.split(/(?=#)/)
  return `${address}${address.includes('?') ? '&' : '?'}vl-cors=1${fragment.join('')}`
}

/** The attributes of an image or video element whose content the app reads. */
export function corsMediaSource(url: string): { src: string; crossOrigin?: 'anonymous' } {
  const marked = withCorsParam(url)
  return marked === null ? { src: url } : { src: marked, crossOrigin: 'anonymous' }
}

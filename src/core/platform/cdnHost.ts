/**
 * The base URL, without a trailing "/", of static files that are too large for the app. By default the app's own
 * origin.
 */
export const CDN_BASE_URL: string =
  import.meta.env.VITE_CDN_BASE_URL ?? globalThis.location?.origin ?? 'http://127.0.0.1'

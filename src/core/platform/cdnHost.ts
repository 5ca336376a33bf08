/** Where the app's static files lie that are too large for the app itself; by default beside its pages. No trailing "/". */
export const CDN_BASE_URL: string =
  import.meta.env.VITE_CDN_BASE_URL ?? globalThis.location?.origin ?? 'http://127.0.0.1'

/** The server's address, without a trailing "/": a build setting, else "/api" beside the app's own pages. */
export const API_BASE_URL: string =
  import.meta.env.VITE_API_BASE_URL ?? `${globalThis.location?.origin ?? 'http://127.0.0.1'}/api`

export const getApiBaseUrl = (): string => API_BASE_URL

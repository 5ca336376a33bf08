/**
 * The base URL of the server, without a trailing "/". It is set for each build, and is "/api" on the app's own origin
 * by default.
 */
export const API_BASE_URL: string =
  import.meta.env.VITE_API_BASE_URL ?? `${globalThis.location?.origin ?? 'http://127.0.0.1'}/api`

export const getApiBaseUrl = (): string => API_BASE_URL

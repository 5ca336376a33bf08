/** A failure that the server or the client put into words; a broken connection is a plain error instead. */
export class ApiError extends Error {
  override name = 'ApiError'

  constructor(
    message: string,
    /** The HTTP status, 0 when there was none. */
    readonly status: number,
    readonly statusText = '',
    readonly code?: string,
    readonly cause?: unknown,
  ) {
    super(message)
  }
}

/** The server knows no such thing, or no longer. */
export const isNotFound = (failure: unknown): boolean => failure instanceof ApiError && failure.status === 404

/** For the end of a deletion: what was deleted elsewhere, or here and only the answer was lost, is as it should be. */
export function unlessGone(failure: unknown): void {
  if (!isNotFound(failure)) throw failure
}

/** Surely nothing was done. After any other failure the request may have been carried out, and only its answer lost. */
export const isRefusal = (failure: unknown): boolean =>
  failure instanceof ApiError &&
  (failure.code === 'OFFLINE' || (failure.status >= 400 && failure.status < 500 && failure.status !== 408))

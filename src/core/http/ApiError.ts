/**
 * An error response of the server, or an error that the app itself reports. If the connection breaks, `fetch` usually
 * throws a `TypeError` instead.
 */
export class ApiError extends Error {
  override name = 'ApiError'

  constructor(
    message: string,
    /** The HTTP status. If there was no response, it is 408 after a timeout and otherwise 0. */
    readonly status: number,
    readonly statusText = '',
    readonly code?: string,
    readonly cause?: unknown,
  ) {
    super(message)
  }
}

/** Whether the server has responded that the record doesn't exist, or no longer exists. */
export const isNotFound = (failure: unknown): boolean => failure instanceof ApiError && failure.status === 404

/**
 * Error handler for a deletion: ignores 404, because the record is already deleted, by another device or by a request
 * whose response was lost. Throws all other errors again.
 */
export function ignoreNotFound(failure: unknown): void {
  if (!isNotFound(failure)) throw failure
}

/**
 * Whether the server has certainly not carried out the request. After any other error it may have carried it out, even
 * if no response has arrived.
 */
export const isRefusal = (failure: unknown): boolean =>
  failure instanceof ApiError &&
  (failure.code === 'OFFLINE' || (failure.status >= 400 && failure.status < 500 && failure.status !== 408))

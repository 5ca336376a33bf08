/**
 * An error response of the server, or an error that the app reports in its own words. A broken connection is usually a
 * plain error instead.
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

/** Whether the error says that the record doesn't exist on the server, or no longer. */
export const isNotFound = (failure: unknown): boolean => failure instanceof ApiError && failure.status === 404

/**
 * Error handler for a deletion: ignores 404, because the record is already deleted, by another device or by a request
 * whose response was lost. Throws all other errors again.
 */
export function ignoreNotFound(failure: unknown): void {
  if (!isNotFound(failure)) throw failure
}

/**
 * Whether the server has certainly not carried out the request. After other errors it may have, even without a
 * response.
 */
export const isRefusal = (failure: unknown): boolean =>
  failure instanceof ApiError &&
  (failure.code === 'OFFLINE' || (failure.status >= 400 && failure.status < 500 && failure.status !== 408))

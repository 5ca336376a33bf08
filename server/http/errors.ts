/** The errors that the server answers with, and their messages for the user. */
import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** When this is thrown while a request is handled, the server responds with this status, message and code. */
export class ApiError extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    message: string,
    readonly code: string,
  ) {
    super(message)
  }
}

export const errorBody = (message: string, code: string) => ({ error: { message, code } })

export const notFound = (what = '内容') => new ApiError(404, `${what}不存在`, 'NOT_FOUND')

export const badRequest = (message: string) => new ApiError(400, message, 'BAD_REQUEST')

/** The disk, or the user's quota on it, is full. Files and SQLite report this with different codes. */
export const isDiskFull = (failure: unknown): boolean =>
  ['ENOSPC', 'EDQUOT', 'SQLITE_FULL'].includes((failure as { code?: string } | undefined)?.code ?? '')

/**
 * The message for the user when `what` has failed. An unexpected error is logged under the name `what`, and the user
 * reads `otherwise` in place of its technical message.
 */
export function errorMessageOf(failure: unknown, what: string, otherwise: string): string {
  if (failure instanceof ApiError) return failure.message
  console.error(what, failure)
  return isDiskFull(failure) ? '服务器的磁盘满了，腾出空间后请重试' : otherwise
}

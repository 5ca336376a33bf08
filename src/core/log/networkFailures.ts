const ABORTS = /loading aborted|abortexception|renderingcancelledexception|the play\(\) request was interrupted/i
const NETWORK = /failed to fetch|networkerror|network error|load failed|timed out|net::err_|请求超时|网络不可用/i

/** The text of an error, for logs and to recognise its kind. */
export function failureText(failure: unknown): string {
  try {
    return String(failure)
  } catch {
    return Object.prototype.toString.call(failure) // an object that can't be converted to a string
  }
}

const nameOf = (failure: unknown): unknown => (failure as { name?: unknown }).name

/** Whether the app itself has cancelled the operation. Then there is no error to report. */
export function isAbortLikeError(failure: unknown): boolean {
  if (!failure) return false
  const name = nameOf(failure)
  return name === 'AbortError' || name === 'RenderingCancelledException' || ABORTS.test(failureText(failure))
}

/** Whether the connection has caused the error, or the request was cancelled. Neither is a fault of the app. */
export const isTransientNetworkError = (failure: unknown): boolean =>
  Boolean(failure) && (isAbortLikeError(failure) || NETWORK.test(failureText(failure)))

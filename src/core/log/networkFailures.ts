const ABORTS = /loading aborted|abortexception|renderingcancelledexception|the play\(\) request was interrupted/i
const NETWORK = /failed to fetch|networkerror|network error|load failed|timed out|net::err_|请求超时|网络不可用/i

/** What a failure says of itself, for logs and for telling kinds apart. */
export function failureText(failure: unknown): string {
  try {
    return String(failure)
  } catch {
    return Object.prototype.toString.call(failure) // thrown without a text form of its own
  }
}

const nameOf = (failure: unknown): unknown => (failure as { name?: unknown }).name

/** The app stopped it on purpose: no fault to report. */
export function isAbortLikeError(failure: unknown): boolean {
  if (!failure) return false
  const name = nameOf(failure)
  return name === 'AbortError' || name === 'RenderingCancelledException' || ABORTS.test(failureText(failure))
}

/** The link's fault, not the program's. */
export const isTransientNetworkError = (failure: unknown): boolean =>
  Boolean(failure) && (isAbortLikeError(failure) || NETWORK.test(failureText(failure)))

const marked = new WeakSet<object>()

/**
 * Browsers' messages for a failed connection. They are whole phrases, because errors in the app's code may contain
 * "connection" too.
 */
const BROWSER_MESSAGES =
  /failed to fetch|fetch failed|networkerror|network error|load failed|(?:network|internet) connection|could not connect|timed out|error in input stream|^terminated$|net::err_/i

/**
 * Marks an error as a connection failure: the request could not be sent, or the response broke off. The error
 * message alone isn't enough to recognise such an error, because older versions of Safari translate the message.
 */
export function markTransportFailure<T>(failure: T): T {
  if (typeof failure === 'object' && failure) marked.add(failure)
  return failure
}

export const isTransportFailure = (failure: unknown): boolean =>
  failure instanceof Error &&
  (marked.has(failure) || (failure instanceof TypeError && BROWSER_MESSAGES.test(failure.message)))

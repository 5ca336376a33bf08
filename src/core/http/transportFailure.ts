const met = new WeakSet<object>()

/** How browsers word it; whole phrases, since a bug of the program may name a "connection" too. */
const WORDS =
  /failed to fetch|fetch failed|networkerror|network error|load failed|(?:network|internet) connection|could not connect|timed out|error in input stream|^terminated$|net::err_/i

/**
 * Marks what a request met on its way: it could not leave, or its answer broke off.
 * The words alone do not tell, as older Safaris put them in the language of the device.
 */
export function markTransportFailure<T>(failure: T): T {
  if (typeof failure === 'object' && failure) met.add(failure)
  return failure
}

export const isTransportFailure = (failure: unknown): boolean =>
  failure instanceof Error && (met.has(failure) || (failure instanceof TypeError && WORDS.test(failure.message)))

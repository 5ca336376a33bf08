/** If the page is still open after this time, the user isn't leaving it after all. */
const LEAVING_MS = 3_000

/**
 * Runs `work`, which sends a request. Browsers abort the requests of a page that the user leaves. In that case the
 * error is only thrown if the page stays open after all, so that the caller doesn't react to it (by a retry, for
 * example) while the page closes.
 */
export async function ignorePageLeaveErrors<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  if (typeof window === 'undefined') return work()
  let isLeaving = false
  const leave = () => {
    isLeaving = true
  }
  window.addEventListener('beforeunload', leave)
  window.addEventListener('pagehide', leave)
  try {
    return await work()
  } catch (failure) {
    if (isLeaving) await new Promise((resolve) => setTimeout(resolve, LEAVING_MS))
    throw failure
  } finally {
    window.removeEventListener('beforeunload', leave)
    window.removeEventListener('pagehide', leave)
  }
}

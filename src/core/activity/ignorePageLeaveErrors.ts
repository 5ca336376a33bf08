/** If the page is still open after this time, the user isn't leaving it after all. */
const LEAVING_MS = 3_000

/**
 * Runs `work`, which sends a request. When the user leaves the page, the browser aborts the request. The error is then
 * thrown three seconds later. By that time the page is usually closed, so the caller can't send the request again.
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

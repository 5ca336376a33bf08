/** By then a page that is being left is gone. */
const LEAVING_MS = 3_000

/**
 * Does work that needs the server. The browser breaks the connections of a page that it leaves: such a failure is told
 * only if the page stays after all, so that nothing is done about it on the way out.
 */
export async function unlessPageIsLeft<Answer>(work: () => Promise<Answer>): Promise<Answer> {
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

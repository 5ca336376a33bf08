/** Returning causes several events at once. Only the first one within this time calls the listener. */
const MIN_INTERVAL_MS = 1000

/**
 * Calls the listener when the user returns to the app, for code outside of components. Components use
 * `useRefreshOnFocus`. If two windows are side by side, the page is never hidden, and only "focus" reports the return.
 */
export function whenUserReturns(listener: () => void): void {
  let lastRunAt = -Infinity
  const handle = () => {
    const now = Date.now()
    if (document.hidden) lastRunAt = -Infinity
    else if (now - lastRunAt >= MIN_INTERVAL_MS) {
      lastRunAt = now
      listener()
    }
  }
  document.addEventListener('visibilitychange', handle)
  window.addEventListener('focus', handle)
}

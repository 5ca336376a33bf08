/**
 * Without its own script or its styles the app can neither say so nor ask again: a link that was lost for a moment left
 * the page empty for good. It is loaded anew as soon as the server answers.
 */
const PAUSE_MS = 1_000
/** Where a file stays missing, the page must not load all the time. */
const PAUSE_AFTER_RELOAD_MS = 10_000

let isWaiting = false

window.addEventListener(
  'error',
  ({ target }) => {
    // Whatever fails after the start has somebody who sees to it.
    if (isWaiting || document.readyState === 'complete') return
    if (!(target instanceof Element) || !target.matches('script[type=module], link[rel=stylesheet]')) return
    isWaiting = true
    const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    let isLoading = false
    const ask = async () => {
      const { ok } = await fetch(location.href, { cache: 'no-store' })
      // A second reload would break off the first, and a slow server never get to answer.
      if (!ok || isLoading) return
      isLoading = true
      location.reload()
    }
    const pause = start?.type === 'reload' ? PAUSE_AFTER_RELOAD_MS : PAUSE_MS
    setInterval(() => void ask().catch(() => undefined), pause)
  },
  true,
)

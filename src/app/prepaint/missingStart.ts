/**
 * If the app's script or stylesheet fails to load, the app can't show an error or retry. A connection lost for a moment
 * would leave the page empty for good, so this script reloads the page as soon as the server answers.
 */
const PAUSE_MS = 1_000
/** If a file is missing permanently, the page must not reload all the time. */
const PAUSE_AFTER_RELOAD_MS = 10_000

let isWaiting = false

window.addEventListener(
  'error',
  ({ target }) => {
    // Errors after the start are handled elsewhere.
    if (isWaiting || document.readyState === 'complete') return
    if (!(target instanceof Element) || !target.matches('script[type=module], link[rel=stylesheet]')) return
    isWaiting = true
    const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    let isLoading = false
    const ask = async () => {
      const { ok } = await fetch(location.href, { cache: 'no-store' })
      // A second reload would cancel the first one, so that a slow server could never answer.
      if (!ok || isLoading) return
      isLoading = true
      location.reload()
    }
    const pause = start?.type === 'reload' ? PAUSE_AFTER_RELOAD_MS : PAUSE_MS
    setInterval(() => void ask().catch(() => undefined), pause)
  },
  true,
)

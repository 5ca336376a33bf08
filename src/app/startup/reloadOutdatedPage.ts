import { hasNewRelease } from '@/core/link/newRelease'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import { isOverlayOpen } from '@/ui/overlays/isOverlayOpen'
import { offerReload } from '@/ui/overlays/offerReload'

/** The page may reload by itself only this soon after it was shown. Later it would interrupt a user who is reading. */
const UNNOTICED_MS = 3_000

/**
 * After going back or restoring a tab, the browser may show the page of an earlier release from its cache. The page is
 * reloaded at once, unless the user is already using it.
 */
export function reloadOutdatedPage(): void {
  let hasWritten = false
  let isInUse = false
  const note = ({ type }: Event) => {
    isInUse = true
    if (type === 'input') hasWritten = true
  }
  for (const type of ['pointerdown', 'keydown', 'input']) window.addEventListener(type, note, { capture: true })

  let stop = () => undefined as void
  const check = () => {
    stop()
    const shownAt = Date.now()
    stop = retryUntilSuccess(async () => {
      if (!(await hasNewRelease())) return
      const isRead = Date.now() - shownAt > UNNOTICED_MS
      if (isRead || isInUse || hasWritten || isOverlayOpen()) offerReload()
      else window.location.reload()
    })
  }
  if (isFromCache()) check()
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return
    // `isInUse` is still true from the tap with which the user left this page.
    isInUse = false
    check()
  })
}

/** A page that was just reloaded never counts as cached. Otherwise a page that is still old would reload forever. */
function isFromCache(): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  return start?.type !== 'reload' && !start?.transferSize
}

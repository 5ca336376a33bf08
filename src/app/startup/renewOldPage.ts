import { hasNewRelease } from '@/core/link/newRelease'
import { untilItArrives } from '@/core/link/untilItArrives'
import { isSomethingOpen } from '@/ui/overlays/isSomethingOpen'
import { offerReload } from '@/ui/overlays/offerReload'

/** Later somebody may be reading: then the page must not vanish under their eyes. */
const UNNOTICED_MS = 3_000

/**
 * The way back, or a tab that is restored, may bring the page of an earlier release out of the browser's cache. It is
 * loaded anew at once, unless the user has something under way in it.
 */
export function renewOldPage(): void {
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
    stop = untilItArrives(async () => {
      if (!(await hasNewRelease())) return
      const isRead = Date.now() - shownAt > UNNOTICED_MS
      if (isRead || isInUse || hasWritten || isSomethingOpen()) offerReload()
      else window.location.reload()
    })
  }
  if (isFromCache()) check()
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return
    // The press that led away from the page was before.
    isInUse = false
    check()
  })
}

/** A page that was just loaded anew never counts: if it is old all the same, that would go on for ever. */
function isFromCache(): boolean {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  return start?.type !== 'reload' && !start?.transferSize
}

import { hasNewRelease } from '@/core/link/newRelease'
import { untilItArrives } from '@/core/link/untilItArrives'
import { offerReload } from '@/ui/overlays/offerReload'

/**
 * The way back, or a tab that is restored, may bring the page of an earlier release out of the browser's cache. It is
 * loaded anew, unless the user has something under way in it.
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
    stop = untilItArrives(async () => {
      if (!(await hasNewRelease())) return
      if (isInUse || hasWritten || document.querySelector('[role=dialog]')) offerReload()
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

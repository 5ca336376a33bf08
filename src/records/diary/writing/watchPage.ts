import { AppActivityStore } from '@/core/activity/AppActivityStore'

interface PageMoments {
  /** Called when the browser may be about to close the page, so unsaved text has to be stored now. */
  keep: () => void
  /** Called when the page is no longer shown. */
  hide: () => void
  /** Called when the user comes back to the page. */
  comeBack: () => void
}

/** Calls these functions when the page is hidden, closed or shown again. Returns a function that stops this. */
export function watchPage({ keep, hide, comeBack }: PageMoments): () => void {
  // Also calls `keep`, because a phone may close a hidden page without another event.
  const onVisibility = () => {
    if (!document.hidden) return
    keep()
    hide()
  }
  const onReturn = () => AppActivityStore.getSnapshot().foreground && comeBack()
  window.addEventListener('pagehide', keep)
  window.addEventListener('focus', onReturn)
  document.addEventListener('visibilitychange', onVisibility)
  const leaveActivity = AppActivityStore.subscribe(onReturn)
  return () => {
    leaveActivity()
    window.removeEventListener('focus', onReturn)
    window.removeEventListener('pagehide', keep)
    document.removeEventListener('visibilitychange', onVisibility)
  }
}

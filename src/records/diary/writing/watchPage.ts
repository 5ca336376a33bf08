import { AppActivityStore } from '@/core/activity/AppActivityStore'

interface PageMoments {
  /** The browser may end the page now. */
  keep: () => void
  /** It is no longer shown. */
  hide: () => void
  /** One looks at it again. */
  comeBack: () => void
}

/** The moments that matter to a page that is written on. Gives back how to end it. */
export function watchPage({ keep, hide, comeBack }: PageMoments): () => void {
  // A phone may end a page that it no longer shows.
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

import { browserIsOnline } from '../link/networkService'
import { fallbackRouteFor } from '../pages/fallbackRoutes'
import { normalizeRoutePath } from '../pages/routePath'
import { appRouter, type AppRouter } from './appRouter'
import { runBackInterceptors } from './BackInterceptorStack'
import { isImageViewerOpen, useImageViewerStore } from './imageViewerStore'
import { useSidebarStore } from './sidebarStore'

export { normalizeRoutePath as normalizePathname }

interface BackOptions {
  /** The path of the page to leave, by default the current one. */
  pathname?: string
  canGoBack?: boolean
  /** Where to go if there is no history, instead of the page's usual parent. */
  fallback?: string
}

/** Goes back in the history. A page that was opened directly is replaced by its parent page. */
export function navigateBack(router: Pick<AppRouter, 'back' | 'replace'>, options: BackOptions = {}): void {
  if (options.canGoBack ?? canGoBack()) {
    stepBack(router)
    return
  }
  const current = normalizeRoutePath(options.pathname ?? window.location.pathname)
  const wished = normalizeRoutePath(options.fallback ?? current)
  // If `fallback` is the page that the user wants to leave, its parent page is opened instead.
  const target = wished === current ? normalizeRoutePath(fallbackRouteFor(current)) : wished
  if (target !== current) router.replace(target)
}

/**
 * Leaves a form and shows `path`. If the user came from that page, this goes back, so that the history has no second
 * entry for it.
 */
export function leaveFor(path: string): void {
  const navigation = browserNavigation()
  const before = navigation && entryBefore(navigation)
  if (canGoBack() && before?.url === new URL(path, window.location.href).href) stepBack(appRouter)
  else appRouter.replace(path)
}

/** Uses the Navigation API if possible, because `history.length` also counts the pages after the current one. */
export function canGoBack(): boolean {
  const navigation = browserNavigation()
  if (!navigation) return window.history.length > 1
  // The previous page belongs to the server: the user has given a permission there, for example to read a fitness band.
  // Going back would ask for it again.
  if (entryBefore(navigation)?.url?.startsWith(`${window.location.origin}/api/`)) return false
  // After a reload, going back to an older page loads it from the server. Offline, the browser would show its error
  // page instead, so the app must not go back then.
  return navigation.canGoBack && (browserIsOnline() || entryBefore(navigation)?.sameDocument === true)
}

/** Closes what is open on top of the page. Returns false if there was nothing. */
export function closeTopOverlay(): boolean {
  if (runBackInterceptors()) return true
  const sidebar = useSidebarStore.getState()
  const hadOverlay = isImageViewerOpen() || sidebar.isOpen
  if (isImageViewerOpen()) useImageViewerStore.getState().close()
  if (sidebar.isOpen) sidebar.close()
  return hadOverlay
}

function stepBack(router: Pick<AppRouter, 'back'>): void {
  const navigation = browserNavigation()
  if (!navigation) {
    router.back()
    return
  }
  // The promises reject when another navigation interrupts this one, which is not an error.
  const { committed, finished } = navigation.back()
  committed?.catch(() => undefined)
  finished?.catch(() => undefined)
}

const entryBefore = (navigation: Navigation) => navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1]

function browserNavigation(): Navigation | undefined {
  const { navigation } = window as { navigation?: Navigation }
  return typeof navigation?.back === 'function' && typeof navigation.canGoBack === 'boolean' ? navigation : undefined
}

import { browserIsOnline } from '../link/networkService'
import { fallbackRouteFor } from '../pages/fallbackRoutes'
import { normalizeRoutePath } from '../pages/routePath'
import { appRouter, type AppRouter } from './appRouter'
import { runBackInterceptors } from './BackInterceptorStack'
import { isImageViewerOpen, useImageViewerStore } from './imageViewerStore'
import { useSidebarStore } from './sidebarStore'

export { normalizeRoutePath as normalizePathname }

interface BackOptions {
  /** The path to leave; else the current one. */
  pathname?: string
  canGoBack?: boolean
  /** Where to go when there is no history, in place of the page's usual parent. */
  fallback?: string
}

/** Goes back in the history; a page that was opened directly gives way to its parent. */
export function navigateBack(router: Pick<AppRouter, 'back' | 'replace'>, options: BackOptions = {}): void {
  if (options.canGoBack ?? canGoBack()) {
    stepBack(router)
    return
  }
  const current = normalizeRoutePath(options.pathname ?? window.location.pathname)
  const wished = normalizeRoutePath(options.fallback ?? current)
  // Pages of one frame name the same parent; for the parent itself that would lead nowhere.
  const target = wished === current ? normalizeRoutePath(fallbackRouteFor(current)) : wished
  if (target !== current) router.replace(target)
}

/** For the end of a form: shows that page, without a second entry for it when the user came from there. */
export function leaveFor(path: string): void {
  const navigation = browserNavigation()
  const before = navigation && entryBefore(navigation)
  if (canGoBack() && before?.url === new URL(path, window.location.href).href) stepBack(appRouter)
  else appRouter.replace(path)
}

/** The browser's own answer where it has one: the history's length also counts pages that lie ahead. */
export function canGoBack(): boolean {
  const navigation = browserNavigation()
  if (!navigation) return window.history.length > 1
  // What was visited before a reload is loaded anew; without a link the browser's error page would take the app's place.
  return navigation.canGoBack && (browserIsOnline() || entryBefore(navigation)?.sameDocument === true)
}

/** Closes what lies on top of the page; false when nothing did. */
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
  // A step that another one overtakes is refused; that is no fault to report.
  const { committed, finished } = navigation.back()
  committed?.catch(() => undefined)
  finished?.catch(() => undefined)
}

const entryBefore = (navigation: Navigation) => navigation.entries()[(navigation.currentEntry?.index ?? 0) - 1]

function browserNavigation(): Navigation | undefined {
  const { navigation } = window as { navigation?: Navigation }
  return typeof navigation?.back === 'function' && typeof navigation.canGoBack === 'boolean' ? navigation : undefined
}

import { isSameRoute } from '../pages/routePath'

type Navigate = (path: string) => void

const PLACEHOLDER_ORIGIN = 'https://app.invalid'

/**
 * The path of a page of this app, or null. Targets come from notifications, links and the address bar, so URLs of other
 * sites must be refused however they are written: browsers also read "/\host" and "/.//host" as other sites.
 */
export function toInAppPath(target: string | null | undefined): string | null {
  const text = target?.trim() ?? ''
  const isPath = text.startsWith('/')
  const ownOrigin = isPath ? PLACEHOLDER_ORIGIN : globalThis.location?.origin
  if (isPath ? text.startsWith('//') : !/^[a-z][a-z\d+.-]*:/i.test(text)) return null
  try {
    const { origin, pathname, search, hash } = new URL(text, PLACEHOLDER_ORIGIN)
    if (origin !== ownOrigin || !/^\/(?!\/)/.test(pathname)) return null
    return pathname + search + hash
  } catch {
    return null
  }
}

let navigator: Navigate | undefined
let pending: string | undefined

/**
 * Opens a page of this app. Returns false if `target` isn't one. If the router isn't ready yet, the page is opened
 * later.
 */
export function navigateInApp(target: string | null | undefined, { replace = false } = {}): boolean {
  const path = toInAppPath(target)
  if (path === null) return false
  if (!replace && isShownNow(path)) return true
  if (navigator) navigator(path)
  else pending = path
  return true
}

/**
 * Connects the router, and opens the page that was requested while there was no router. Returns a function that
 * disconnects the router.
 */
export function setInAppNavigator(navigate: Navigate): () => void {
  navigator = navigate
  const waiting = pending
  pending = undefined
  if (waiting !== undefined) navigate(waiting)
  return () => {
    if (navigator === navigate) navigator = undefined
  }
}

function isShownNow(path: string): boolean {
  if (typeof location === 'undefined') return false
  const { pathname, search, hash } = new URL(path, PLACEHOLDER_ORIGIN)
  return isSameRoute(pathname, location.pathname) && search === location.search && hash === location.hash
}

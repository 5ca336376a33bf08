import { useLocation } from 'wouter'
import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { memorySegmentHref, type MemorySegment } from '@/core/pages/pageSegments'
import { isSameRoute, normalizeRoutePath } from '@/core/pages/routePath'

/**
 * The current segment of a page is a query parameter. Switching it keeps the path, so only the segments render again.
 */

const SEGMENT_CHANGE_EVENT = 'velmorine:segment-change'
const TAB_RETAP_EVENT = 'velmorine:mobile-tab-retap'

export function setSegmentUrl(href: string, mode: 'replace' | 'push' = 'replace'): void {
  try {
    const address = new URL(href, window.location.href)
    // The new URL keeps the parameter `pane`, so that the detail pane is also restored after a reload.
    const pane = new URLSearchParams(window.location.search).get('pane')
    if (pane) address.searchParams.set('pane', pane)
    if (mode === 'replace') window.history.replaceState(window.history.state, '', address)
    else if (address.href !== window.location.href) {
      const { detailPane } = (window.history.state ?? {}) as { detailPane?: unknown }
      window.history.pushState({ detailPane }, '', address)
    }
  } catch {
    // Browsers limit how often the URL can be changed. The event below still switches the segment.
  }
  window.dispatchEvent(new CustomEvent(SEGMENT_CHANGE_EVENT, { detail: { href } }))
}

export function subscribeSegmentChange(listener: (href: string) => void): () => void {
  const current = () => listener(window.location.href)
  const changed = (event: Event) =>
    listener((event as CustomEvent<{ href?: string } | null>).detail?.href ?? window.location.href)
  window.addEventListener(SEGMENT_CHANGE_EVENT, changed)
  window.addEventListener('popstate', current)
  return () => {
    window.removeEventListener(SEGMENT_CHANGE_EVENT, changed)
    window.removeEventListener('popstate', current)
  }
}

/** Reports that the user has tapped the tab of the page that is already open. */
export const dispatchTabRetap = (path: string): boolean =>
  window.dispatchEvent(new CustomEvent(TAB_RETAP_EVENT, { detail: { path } }))

export function onTabRetap(listener: (path: string) => void): () => void {
  const tapped = (event: Event) => {
    const path = (event as CustomEvent<{ path?: string } | null>).detail?.path
    if (path) listener(path)
  }
  window.addEventListener(TAB_RETAP_EVENT, tapped)
  return () => window.removeEventListener(TAB_RETAP_EVENT, tapped)
}

export interface SegmentLocation {
  pathname: string
  search: string
}

/** The current path and query string. The latter begins with "?" or is empty. */
export function useSegmentLocation(): SegmentLocation {
  const [path] = useLocation()
  return { pathname: normalizeRoutePath(path), search: useSearch() }
}

export function useMemorySegmentNavigate(): (segment: MemorySegment) => void {
  return (segment) => {
    const href = memorySegmentHref(segment, { explicit: true })
    if (isSameRoute(window.location.pathname, '/notes')) setSegmentUrl(href)
    else appRouter.replace(href)
  }
}

import {
  Suspense,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentType,
  type ReactNode,
  type RefObject,
} from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { resolvePageVisitRoute } from '@/core/pages/pageVisitLabels'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { cn } from '@/ui/cn'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { Spinner } from '@/ui/page/Spinner'
import { PageVisitMarker } from '../navigation/PageVisitMarker'
import { usePreloadPages } from './usePreloadPages'

export interface KeptTabPage {
  route: string
  /** The `data-page` value of the element that contains the page. */
  key: string
  Page: ComponentType
  /** Shown while the page's code is loading. */
  fallback?: ReactNode
  /** Shown instead of the page while the session is being restored. Without it, the page stays empty until then. */
  whileSessionLoads?: ReactNode
}

interface PersistentTabLayoutProps {
  /** In the order of the tabs, which decides from which side a page slides in. */
  pages: readonly KeptTabPage[]
  /** Load the code of the pages before they are opened. */
  preloads?: readonly (() => Promise<unknown>)[]
  /** The page of any other route. */
  children: ReactNode
}

const NONE: [] = []

/** Keeps the main pages mounted when the user leaves them, with their scroll position, drafts and loaded data. */
export function PersistentTabLayout({ pages, preloads = NONE, children }: PersistentTabLayoutProps) {
  const [path] = useLocation()
  const { isAuthenticated, isLoading } = useAuth()
  const route = normalizeRoutePath(path)
  const current = pages.find((page) => page.route === route)
  const [visited, setVisited] = useState<readonly string[]>([])
  if (current && !visited.includes(current.key)) setVisited([...visited, current.key])

  const regions = useRef<HTMLDivElement>(null)
  useSlide(regions, pages, current)
  usePreloadPages(preloads, isAuthenticated)

  const isAllowed = (page: KeptTabPage) => isAuthenticated || (isLoading && page.whileSessionLoads !== undefined)
  return (
    <div ref={regions} id="main-content" tabIndex={-1} className="relative min-w-0 flex-1 overflow-hidden outline-none">
      <PageVisitMarker pageKey={resolvePageVisitRoute(route)} />
      {pages
        .filter((page) => visited.includes(page.key) && isAllowed(page))
        .map((page) => (
          <KeptRegion key={page.key} page={page} isActive={page === current}>
            {isAuthenticated ? <page.Page /> : page.whileSessionLoads}
          </KeptRegion>
        ))}
      {!current && (
        <div data-page="current" className={REGION}>
          {children}
        </div>
      )}
    </div>
  )
}

const REGION = 'absolute inset-y-0 left-0 w-full overflow-x-hidden overflow-y-auto'

interface KeptRegionProps {
  page: KeptTabPage
  isActive: boolean
  children: ReactNode
}

function KeptRegion({ page, isActive, children }: KeptRegionProps) {
  const region = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const focused = document.activeElement
    if (!isActive && focused instanceof HTMLElement && region.current?.contains(focused)) focused.blur()
  }, [isActive])
  return (
    <div
      ref={region}
      data-page={page.key}
      data-active={isActive}
      aria-hidden={!isActive}
      inert={!isActive}
      className={cn(REGION, !isActive && 'invisible')}
    >
      <PageActivityProvider active={isActive}>
        <Suspense fallback={page.fallback ?? <PageSpinner />}>{children}</Suspense>
      </PageActivityProvider>
    </div>
  )
}

export const PageSpinner = () => (
  <div className="grid h-full min-h-64 place-items-center">
    <Spinner />
  </div>
)

const SLIDE = { duration: 150, easing: 'ease-out' }

/**
 * Lets the new page slide in. It animates `left`, because with a transform the page's fixed elements would move out of
 * place.
 */
function useSlide(
  regions: RefObject<HTMLElement | null>,
  pages: readonly KeptTabPage[],
  current: KeptTabPage | undefined,
): void {
  const previous = useRef(current)
  useLayoutEffect(() => {
    const from = previous.current
    previous.current = current
    const isCalm = prefersReducedMotion()
    if (!from || !current || from === current || isCalm || !AppActivityStore.getSnapshot().foreground) return
    const region = regions.current?.querySelector(`[data-page="${current.key}"]`)
    const start = pages.indexOf(current) > pages.indexOf(from) ? '10px' : '-10px'
    const slide = region?.animate?.([{ left: start }, { left: '0' }], SLIDE)
    const stopWatching = AppActivityStore.subscribe(() => {
      if (!AppActivityStore.getSnapshot().foreground) slide?.cancel()
    })
    return () => {
      stopWatching()
      slide?.cancel()
    }
  }, [regions, pages, current])
}

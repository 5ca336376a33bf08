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
import { useCodeAhead } from './useCodeAhead'

export interface KeptTabPage {
  route: string
  /** Names its region of the frame. */
  key: string
  Page: ComponentType
  /** While the page's code loads. */
  fallback?: ReactNode
  /** Drawn in the page's place while the session is still unknown; pages without it wait for the session. */
  whileSessionLoads?: ReactNode
}

interface PersistentTabLayoutProps {
  /** In the order in which they slide. */
  pages: readonly KeptTabPage[]
  /** Bring the code of all pages ahead of use. */
  preloads?: readonly (() => Promise<unknown>)[]
  /** The page of any other route. */
  children: ReactNode
}

const NONE: [] = []

/** Keeps the main pages as the user left them: their place in a list, their drafts, what they loaded. */
export function PersistentTabLayout({ pages, preloads = NONE, children }: PersistentTabLayoutProps) {
  const [path] = useLocation()
  const { isAuthenticated, isLoading } = useAuth()
  const route = normalizeRoutePath(path)
  const current = pages.find((page) => page.route === route)
  const [visited, setVisited] = useState<readonly string[]>([])
  if (current && !visited.includes(current.key)) setVisited([...visited, current.key])

  const regions = useRef<HTMLDivElement>(null)
  useSlide(regions, pages, current)
  useCodeAhead(preloads, isAuthenticated)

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

/** Moves by `left`, not by a transform, which would carry away what the page has fixed to the window. */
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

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
import { PHONE_MEDIA_QUERY } from '@/core/platform/layoutMode'
import { cn } from '@/ui/cn'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { Spinner } from '@/ui/page/Spinner'
import { PageVisitMarker } from '../navigation/PageVisitMarker'

export interface KeptTabPage {
  route: string
  /** Names its region of the frame. */
  key: string
  Page: ComponentType
  /** While the page's code loads. */
  fallback?: ReactNode
  /** Drawn in the page's place while the session is still unknown; pages without it wait for the session. */
  whileSessionLoads?: ReactNode
  /** Loads the page's code ahead of use. */
  preload?: () => Promise<unknown>
}

interface PersistentTabLayoutProps {
  /** In the order in which they slide. */
  pages: readonly KeptTabPage[]
  /** The page of any other route. */
  children: ReactNode
}

/** Keeps the main pages as the user left them: their place in a list, their drafts, what they loaded. */
export function PersistentTabLayout({ pages, children }: PersistentTabLayoutProps) {
  const [path] = useLocation()
  const { isAuthenticated, isLoading } = useAuth()
  const route = normalizeRoutePath(path)
  const current = pages.find((page) => page.route === route)
  const [visited, setVisited] = useState<readonly string[]>([])
  if (current && !visited.includes(current.key)) setVisited([...visited, current.key])

  const regions = useRef<HTMLDivElement>(null)
  useSlide(regions, pages, current)
  useWarmUp(pages, isAuthenticated)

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

const WARM_UP_PAUSE_MS = 1_500

/** On phones the other tabs open without a wait: their code comes one by one while nothing else goes on. */
function useWarmUp(pages: readonly KeptTabPage[], isAuthenticated: boolean): void {
  useEffect(() => {
    if (!isAuthenticated || !matchMedia(PHONE_MEDIA_QUERY).matches) return
    const waiting = pages.flatMap(({ preload }) => preload ?? [])
    let timer: ReturnType<typeof setTimeout> | undefined
    let isLoading = false
    const arm = () => {
      clearTimeout(timer)
      const { foreground, online } = AppActivityStore.getSnapshot()
      if (!isLoading && waiting.length && foreground && online) timer = setTimeout(() => void load(), WARM_UP_PAUSE_MS)
    }
    const load = async () => {
      isLoading = true
      await waiting
        .shift()?.()
        .catch(() => undefined)
      isLoading = false
      arm()
    }
    const stopWatching = AppActivityStore.subscribe(arm)
    arm()
    return () => {
      waiting.length = 0
      clearTimeout(timer)
      stopWatching()
    }
  }, [pages, isAuthenticated])
}

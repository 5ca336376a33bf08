import { lazy, Suspense, useEffect, useState } from 'react'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { normalizePathname } from '@/core/navigation/back'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { useSidebarStore } from '@/core/navigation/sidebarStore'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { Surface } from '@/ui/overlays/Surface'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { RenderErrorCatcher } from '../errors/RenderErrorCatcher'
import { SidebarDrawerPanel } from './SidebarDrawerPanel'
import { useDrawerSwipe } from './useDrawerSwipe'

/** In px. Must be the same width as `--drawer-w` in tokens.css. */
const DRAWER_WIDTH = 340
const WARM_UP_MS = 3_000

const loadContent = async () => ({ default: (await import('./SidebarContent')).SidebarContent })
const SidebarContent = lazy(loadContent)

const open = () => useSidebarStore.getState().open()
const close = () => useSidebarStore.getState().close()

const logFailure = (error: Error) => appLogger.error('[Sidebar] 侧边栏渲染失败', { error: String(error) })
/** React's `lazy` never retries a failed load, so the app has to be reloaded. */
const reloadApp = () => window.location.reload()

/** The navigation drawer of phones. Wider windows have the sidebar instead. */
export const MobileSidebar = () => (useIsMobile() ? <Drawer /> : null)

function Drawer() {
  const [path] = useLocation()
  const { user } = useAuth()
  const isOpen = useSidebarStore((sidebar) => sidebar.isOpen)
  const isViewerOpen = useImageViewerStore((viewer) => viewer.isOpen)
  const [isFilled, setIsFilled] = useState(isOpen)
  if (isOpen && !isFilled) setIsFilled(true)
  const refs = useDrawerSwipe({
    isOpen,
    open,
    close,
    drawerWidth: DRAWER_WIDTH,
    enabled: path === '/' && !isViewerOpen,
    onDragStart: () => setIsFilled(true),
  })

  // Closes the drawer when the user goes to another page, and when the phone is rotated so that the sidebar replaces
  // the drawer.
  useEffect(() => close, [path])
  // Renders the content some seconds after the start, so that this doesn't happen while the user drags the drawer out.
  useEffect(() => {
    const fill = () =>
      loadContent().then(
        () => setIsFilled(true),
        // If this fails, the content is loaded when the drawer is opened.
        () => undefined,
      )
    const timer = setTimeout(() => navigator.onLine && void fill(), WARM_UP_MS)
    return () => clearTimeout(timer)
  }, [])

  const navigate = (target: string) => {
    close()
    if (normalizePathname(target) !== normalizePathname(path)) appRouter.push(target)
  }
  return (
    <SidebarDrawerPanel open={isOpen} onClose={close} {...refs}>
      <Surface variant="chrome" className="h-full backdrop-filter-none">
        {isFilled && (
          <RenderErrorCatcher onCatch={logFailure} fallback={() => <LoadFailed onRetry={reloadApp} />}>
            <Suspense>
              {/* The key discards all state of the previous user. */}
              <SidebarContent key={user?.id} isOpen={isOpen} onNavigate={navigate} />
            </Suspense>
          </RenderErrorCatcher>
        )}
      </Surface>
    </SidebarDrawerPanel>
  )
}

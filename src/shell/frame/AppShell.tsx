import { Suspense, useEffect, useLayoutEffect, type ReactNode } from 'react'
import { useLocation, useSearch } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { isFullScreenRoute } from '@/core/pages/fullScreenRoutes'
import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import { setWindowTitle, windowTitle } from '@/core/pages/windowTitle'
import { isPcLayoutMode, shouldUsePcShell } from '@/core/platform/layoutMode'
import { forgetAssistantName } from '@/services/assistantName'
import { cn } from '@/ui/cn'
import { usePcShellFlag } from '@/ui/layout/pcShellFlag'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { forgetNavLayout } from '../navigation/navLayout'
import { isDetailPaneFullscreen, isDetailPaneOpen, useDetailPaneStore } from '../pane/detailPaneStore'
import { usePaneAsPage } from '../pane/usePaneAsPage'
import { MobileTabBar } from './MobileTabBar'
import { SidebarNav } from './SidebarNav'
import { useChatInputAutofocus } from './useChatInputAutofocus'
import { useFieldAboveKeyboard } from './useFieldAboveKeyboard'
import './frame.css'

/** If the pane's code can't be loaded, records open on their own pages instead. */
const DetailPane = lazyWithFallback(async () => (await import('../pane/DetailPane')).DetailPane)

/** The frame around every page: sidebar, tab bar and detail pane. */
export function AppShell({ children }: { children: ReactNode }) {
  const [path] = useLocation()
  const title = windowTitle(path, useSearch())
  const { isAuthenticated, isLoading, token, user } = useAuth()
  const { mode } = useLayoutMode()
  const flag = usePcShellFlag()
  const hasFrame = isAuthenticated && !isFullScreenRoute(path)
  const isShellOn = hasFrame && shouldUsePcShell(flag.enabled, mode)
  // While a session is being restored, an empty column is shown in place of the sidebar, so that the page doesn't move
  // when the sidebar appears. Before React starts, `app/prepaint/chatSkeleton.ts` does the same.
  const isFrameComing = isLoading && !!token && !isFullScreenRoute(path)
  const isShellComing = isFrameComing && shouldUsePcShell(flag.enabled, mode)

  // The settings have their own list beside the page, so the pane is hidden there. It appears again on the next page.
  const hasPane = isShellOn && !isSettingsCenterPath(path)
  const isPaneOpen = useDetailPaneStore(isDetailPaneOpen) && hasPane
  const isPaneZoomed = useDetailPaneStore(isDetailPaneFullscreen) && hasPane
  const paneWidth = useDetailPaneStore(({ width }) => width)

  // `--pane-w` is set on the root element, because sheets are rendered in the body and must end at the edge of the
  // pane.
  const paneRoom = isPaneOpen ? `${paneWidth}px` : '0px'
  useLayoutEffect(() => document.documentElement.style.setProperty('--pane-w', paneRoom), [paneRoom])
  // Without the frame, a page and its sheets have the whole width of the window.
  const sidebarRoom = hasFrame || isFrameComing ? '' : '0px'
  useLayoutEffect(() => document.documentElement.style.setProperty('--sidebar-w', sidebarRoom), [sidebarRoom])
  useEffect(() => setWindowTitle(title), [title])
  useEffect(() => forgetPreferences, [user?.id])
  usePaneAsPage(isPcLayoutMode(mode))
  useChatInputAutofocus(path, hasFrame)
  useFieldAboveKeyboard()

  return (
    <div
      className="desktop-container app-root relative flex overflow-hidden"
      data-shell={isShellOn || isShellComing ? 'on' : undefined}
      data-pane={isPaneOpen ? 'open' : undefined}
      data-pane-fullscreen={isPaneZoomed ? '' : undefined}
    >
      {isShellOn && (
        <a
          href="#main-content"
          className="sr-only z-command rounded-lg bg-popover px-4 py-2 focus:not-sr-only focus:fixed focus:top-3 focus:left-3"
        >
          跳到主内容
        </a>
      )}
      {isFrameComing && <div data-surface="chrome" className="hidden w-(--sidebar-w) shrink-0 border-r tablet:block" />}
      {hasFrame && <SidebarNav commandPaletteEnabled={isShellOn && flag.ready} />}
      {children}
      {hasFrame && <MobileTabBar />}
      {hasPane && (
        <div
          className={cn(
            'shrink-0 overflow-hidden',
            isPaneZoomed ? 'absolute inset-y-0 right-0 left-(--sidebar-w) z-overlay' : 'w-(--pane-w)',
          )}
        >
          <Suspense>
            <DetailPane />
          </Suspense>
        </div>
      )}
    </div>
  )
}

/**
 * The order of the navigation and the assistant's name belong to the account, and must not be shown to the next user.
 */
function forgetPreferences(): void {
  forgetNavLayout()
  forgetAssistantName()
}

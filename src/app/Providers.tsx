/*
 * Wraps the pages in the app's contexts and mounts the app-wide components beside them. The error
 * boundary is outermost and AuthProvider comes next, so the other components here can use the
 * sign-in state, and an error thrown while they render has a boundary above it. The pages sit
 * deeper, within ThemeHost, AssistantCountProvider and PageVisitProvider, while their siblings
 * stand outside those three. Sign-in state thus flows from AuthProvider through PageVisits into
 * the page visits. The order of the siblings matters, because React runs the effects of earlier
 * siblings first when they mount together.
 */
import { Suspense, type ReactNode } from 'react'
import { AuthProvider } from '@/auth/AuthProvider'
import { useAuth } from '@/auth/useAuth'
import { ImageViewerHost } from '@/media/viewer/ImageViewerHost'
import { ErrorBoundary } from '@/shell/errors/ErrorBoundary'
import { useAndroidBackButton } from '@/shell/frame/useAndroidBackButton'
import { LaunchContentReadyRule, LaunchScreenController } from '@/shell/launch/LaunchScreenController'
import { AssistantCountProvider } from '@/shell/navigation/assistantCount'
import { PageVisitProvider } from '@/shell/navigation/PageVisitProvider'
import { GlobalOfflineIndicator } from '@/shell/offline/OfflineIndicator'
import { CommandPaletteGate } from '@/shell/palette/CommandPaletteGate'
import { part } from './bindings/lazyParts'
import { ShareInboxImporter } from './shareInbox/ShareInboxImporter'
import { AfterFirstPage } from './startup/AfterFirstPage'
import { AssistantPromptSheetHost, FloatingReadAloudBar, ReadAloudTextSheet } from './startup/chatHosts'
import { ConnectorAuthLinkHandler } from './startup/ConnectorAuthLinkHandler'
import { LayoutAttributes, PlatformAttribute } from './startup/DocumentAttributes'
import { FeatureHosts } from './startup/FeatureHosts'
import { FloatingPills } from './startup/FloatingPills'
import { InAppNavigatorBridge, PlayerRouteBridge } from './startup/InAppNavigatorBridge'
import { OfflineEngineBootstrap } from './startup/OfflineEngineBootstrap'
import { OfflineModeNotice } from './startup/OfflineModeNotice'
import { PhoneHosts } from './startup/PhoneHosts'
import { ResumeFocusRestorer } from './startup/ResumeFocusRestorer'
import { ServiceWorkerRegistrar } from './startup/ServiceWorkerRegistrar'
import { SessionExpiryHandler } from './startup/SessionExpiryHandler'
import { useTimeZoneSync } from './startup/useTimeZoneSync'
import { MarkdownThemeApplier, ThemeHost } from './ThemeHost'

/**
 * The code of these three comes through a dynamic import, so they are rendered inside a Suspense
 * of their own. Without it, waiting for one of them would reach a boundary further out and could
 * hide more than that component. The boundaries have no fallback, so nothing shows in the
 * meantime.
 */
const FocusKeeper = part(() => import('@/shell/frame/FocusKeeper'), 'FocusKeeper')
const AppToaster = part(() => import('./AppToaster'), 'AppToaster')
const AppearanceSyncHost = part(() => import('@/appearance/AppearanceSyncHost'), 'AppearanceSyncHost')

/** The providers and global components around the pages, in the order in which they start. */
export function Providers({ children }: { children: ReactNode }) {
  // Runs above both ErrorBoundary and AuthProvider, so this hook can't read the sign-in context
  // provided below.
  useTimeZoneSync()
  return (
    <ErrorBoundary>
      <AuthProvider>
        <SessionExpiryHandler />
        <OfflineModeNotice />
        <BackButtonHandler />
        <InAppNavigatorBridge />
        <PlayerRouteBridge />
        <ConnectorAuthLinkHandler />
        <ShareInboxImporter />
        <LaunchScreenController />
        <PhoneHosts />
        <ServiceWorkerRegistrar />
        <ResumeFocusRestorer />
        <PlatformAttribute />
        <LayoutAttributes />
        <AfterFirstPage>
          <OfflineEngineBootstrap />
        </AfterFirstPage>
        <ThemeHost>
          <AssistantCountProvider>
            <PageVisits>{children}</PageVisits>
          </AssistantCountProvider>
        </ThemeHost>
        <MarkdownThemeApplier />
        <CommandPaletteGate />
        <ImageViewerHost />
        <AfterFirstPage>
          <Suspense>
            <FocusKeeper />
            <AppearanceSyncHost />
          </Suspense>
          <FloatingPills />
          <FeatureHosts />
        </AfterFirstPage>
        <FloatingReadAloudBar />
        <ReadAloudTextSheet />
        <GlobalOfflineIndicator />
        <LaunchContentReadyRule />
        <Suspense>
          <AppToaster />
        </Suspense>
        <AssistantPromptSheetHost />
      </AuthProvider>
    </ErrorBoundary>
  )
}

/**
 * A component just for the hook: called in Providers itself, it would run outside AuthProvider and
 * the error boundary.
 */
function BackButtonHandler() {
  useAndroidBackButton()
  return null
}

/**
 * Reads the sign-in state in a component of its own, because useAuth has to be called below
 * AuthProvider, which Providers itself renders.
 */
function PageVisits({ children }: { children: ReactNode }) {
  const { isAuthenticated, isLoading, token, user } = useAuth()
  // The id is passed on only once loading is over and there is a token. While isLoading is true, a
  // known user 'a' still gives undefined.
  const userId = isAuthenticated && !isLoading && token ? user?.id : undefined
  return (
    <PageVisitProvider userId={userId} token={token}>
      {children}
    </PageVisitProvider>
  )
}

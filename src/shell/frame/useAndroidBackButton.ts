import { useEffect } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { closeTopOverlay, navigateBack, normalizePathname } from '@/core/navigation/back'
import { isDefaultChatSession } from '@/core/navigation/chatLinks'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName } from '@/core/platform/platform'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** A second press within this time is ignored, because the page opened by the first one is still loading. */
const BUSY_MS = 300
const EXIT_WINDOW_MS = 2_000
/**
 * These pages are shown instead of the home page until the user has signed in. Going to their parent page would only
 * open them again, with empty fields.
 */
const BEFORE_HOME = ['/login', '/bind-phone']

/**
 * Handles Android's back button: it closes the topmost overlay, otherwise goes back, and exits the app on the home
 * page and the login page.
 */
export function useAndroidBackButton(): void {
  useEffect(() => {
    if (getPlatformName() !== 'android') return
    const { app } = nativePlugins
    let isBusy = false
    let hintShownAt = 0

    const goBack = (canGoBack: boolean) => {
      const pathname = normalizePathname(window.location.pathname)
      if (!canGoBack && BEFORE_HOME.includes(pathname)) {
        void app.exitApp()
        return
      }
      if (canGoBack || pathname !== '/') {
        navigateBack(appRouter, { canGoBack, pathname })
        return
      }
      const sessionId = new URLSearchParams(window.location.search).get('sessionId')
      if (sessionId && !isDefaultChatSession(sessionId)) appRouter.replace('/')
      else if (Date.now() - hintShownAt < EXIT_WINDOW_MS) void app.exitApp()
      else {
        hintShownAt = Date.now()
        earlyToast.info('再按一次退出应用', { duration: EXIT_WINDOW_MS })
      }
    }
    const press = ({ canGoBack }: { canGoBack: boolean }) => {
      if (isBusy || closeTopOverlay()) return
      isBusy = true
      setTimeout(() => {
        isBusy = false
      }, BUSY_MS)
      goBack(canGoBack)
    }

    const listener = app.addListener('backButton', press)
    listener.catch((failure: unknown) =>
      appLogger.error('[AndroidBackButton] Failed to setup back button listener', { error: failureText(failure) }),
    )
    const removalFailed = (failure: unknown) =>
      appLogger.warn('[AndroidBackButton] Failed to remove late listener', { error: failureText(failure) })
    return () => {
      listener.then(
        (handle) => handle.remove().catch(removalFailed),
        () => undefined,
      )
    }
  }, [])
}

import { LucideProvider } from 'lucide-react'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { trackUserInteraction } from '@/core/activity/userInteraction'
import '@/ui/styles.css'
import '@/markdown/markdown.css'
import { appLogger } from '@/core/log/appLogger'
import { isNativeApp } from '@/core/platform/platform'
import { watchPageMedia } from '@/media/watchMediaElements'
import { GlobalErrorBoundary } from '@/shell/errors/GlobalError'
import { PageOfflineIndicator } from '@/shell/offline/OfflineIndicator'
import { readWaitingBundle } from '@/shell/updates/waitingBundle'
import { refuseClosingTaps } from '@/ui/menus/useMenuState'
import { registerCachedImage } from '@/ui/page/LazyImage'
import { registerPageOfflineStrip } from '@/ui/page/PageOfflineStrip'
import { App } from './App'
import { bindFeatures } from './bindings'
import { part } from './bindings/lazyParts'
import { preloadHome } from './routes'
import { redispatchLostTouches } from './startup/redispatchLostTouches'
import { refuseDoubleTaps } from './startup/refuseDoubleTaps'
import { refuseDroppedFiles } from './startup/refuseDroppedFiles'
import { reloadOutdatedPage } from './startup/reloadOutdatedPage'
import { restoreLastRun } from './startup/restoreLastRun'
import { registerSessionEndings } from './startup/sessionEndings'

appLogger.start()
trackUserInteraction()
reloadOutdatedPage()
registerSessionEndings()
bindFeatures()
watchPageMedia()
refuseDroppedFiles()
refuseDoubleTaps()
refuseClosingTaps()
redispatchLostTouches()
registerPageOfflineStrip(PageOfflineIndicator)
registerCachedImage(part(() => import('@/media/images/OfflineAwareImage'), 'OfflineAwareImage'))

const show = () =>
  createRoot(document.getElementById('root')!).render(
    <StrictMode>
      <GlobalErrorBoundary>
        <LucideProvider size={20} strokeWidth={1.75}>
          <App />
        </LucideProvider>
      </GlobalErrorBoundary>
    </StrictMode>,
  )
/**
 * While the snapshot of the home page is visible, waits for the code of the real page, so that no skeleton is shown in
 * between.
 */
const loadHomeBehindSnapshot = () =>
  document.getElementById('home-snapshot') &&
  Promise.race([preloadHome(), new Promise((resolve) => setTimeout(resolve, 2_000))])
/** If the phone app has already downloaded a newer release, starts that one. */
const newestBundle = async () =>
  isNativeApp() && readWaitingBundle() && (await import('@/shell/updates/startWaitingBundle')).startWaitingBundle()
// If the browser was killed, the last changes of localStorage may be lost. They are restored before any code reads the
// session or the drafts.
const restoreHome = () =>
  restoreLastRun()
    .catch(() => undefined)
    .then(loadHomeBehindSnapshot)
void Promise.allSettled([restoreHome(), newestBundle()]).then(show)

import { useEffect } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import { useDetailPaneStore } from './detailPaneStore'
import { clearPaneFromHistory } from './paneHistory'

/** When the window becomes too narrow for the pane, the shown entry opens as a page. */
export function usePaneAsPage(hasRoom: boolean): void {
  useEffect(() => {
    const { stack, close } = useDetailPaneStore.getState()
    const href = stack.at(-1)?.href
    if (hasRoom) return
    // The pane is hidden while the settings are open. Its entry must not replace the settings page.
    const isInSettings = isSettingsCenterPath(window.location.pathname)
    if (isInSettings || href) close()
    if (isInSettings || !href) return
    clearPaneFromHistory()
    appRouter.push(href)
  }, [hasRoom])
}

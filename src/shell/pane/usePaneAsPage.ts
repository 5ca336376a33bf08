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
    // The pane was hidden beside the settings, so its entry must not replace them now.
    const wasAside = isSettingsCenterPath(window.location.pathname)
    if (wasAside || href) close()
    if (wasAside || !href) return
    clearPaneFromHistory()
    appRouter.push(href)
  }, [hasRoom])
}

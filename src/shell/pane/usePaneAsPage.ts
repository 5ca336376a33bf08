import { useEffect } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { isSettingsCenterPath } from '@/core/pages/settingsPages'
import { useDetailPaneStore } from './detailPaneStore'
import { clearPaneFromHistory } from './paneHistory'

/** A window that has become too narrow for the pane shows what stood in it as a page. */
export function usePaneAsPage(hasRoom: boolean): void {
  useEffect(() => {
    const { stack, close } = useDetailPaneStore.getState()
    const href = stack.at(-1)?.href
    if (hasRoom) return
    // Beside the settings the pane had stepped aside: what stood in it must not lie over them now.
    const wasAside = isSettingsCenterPath(window.location.pathname)
    if (wasAside || href) close()
    if (wasAside || !href) return
    clearPaneFromHistory()
    appRouter.push(href)
  }, [hasRoom])
}

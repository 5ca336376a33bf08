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
    if (hasRoom || !href) return
    close()
    // There it had stepped aside already.
    if (isSettingsCenterPath(window.location.pathname)) return
    clearPaneFromHistory()
    appRouter.push(href)
  }, [hasRoom])
}

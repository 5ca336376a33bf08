import { appRouter } from '@/core/navigation/appRouter'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { usePcShellEnabled } from '@/ui/layout/pcShellFlag'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useDetailPaneStore } from './detailPaneStore'
import type { DetailPaneEntry } from './paneEntry'

/** Whether entries open in the detail pane instead of on their own page. */
export function useShouldUsePane(): { shouldUsePane: boolean } {
  const isEnabled = usePcShellEnabled()
  const isAvailable = useDetailPaneStore(({ paneAvailable }) => paneAvailable)
  const { mode } = useLayoutMode()
  return { shouldUsePane: isEnabled && isAvailable && isPcLayoutMode(mode) }
}

/** Opens an entry in the detail pane if there is one, otherwise on its own page. */
export function useOpenInPaneOrRoute() {
  const { shouldUsePane } = useShouldUsePane()
  return {
    open: (entry: DetailPaneEntry, href?: string, { mode }: { mode?: 'push' } = {}) => {
      const { open, push } = useDetailPaneStore.getState()
      const route = href ?? entry.href
      if (shouldUsePane) (mode === 'push' ? push : open)({ ...entry, href: route })
      else if (route) appRouter.push(route)
    },
  }
}

import { appRouter } from '@/core/navigation/appRouter'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { usePcShellEnabled } from '@/ui/layout/pcShellFlag'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useDetailPaneStore } from './detailPaneStore'
import type { DetailPaneEntry } from './paneEntry'

/** Whether things open beside the page instead of in its place. */
export function useShouldUsePane(): { shouldUsePane: boolean } {
  const isEnabled = usePcShellEnabled()
  const isAvailable = useDetailPaneStore(({ paneAvailable }) => paneAvailable)
  const { mode } = useLayoutMode()
  return { shouldUsePane: isEnabled && isAvailable && isPcLayoutMode(mode) }
}

/** Opens a thing in the pane where there is one, else on a page of its own. */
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

import { isDetailPaneOpen, useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useShouldUsePane } from '@/shell/pane/useOpenInPaneOrRoute'

/** A diary beside the page brings a composer of its own; one is enough. */
export function useDiaryPaneOpen(): boolean {
  const { shouldUsePane } = useShouldUsePane()
  const isDiaryOnTop = useDetailPaneStore((pane) => {
    const entry = pane.stack.at(-1)
    return isDetailPaneOpen(pane) && entry?.kind === 'entity' && entry.entity === 'diary'
  })
  return shouldUsePane && isDiaryOnTop
}

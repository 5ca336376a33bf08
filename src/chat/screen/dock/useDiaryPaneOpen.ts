import { isDetailPaneOpen, useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useShouldUsePane } from '@/shell/pane/useOpenInPaneOrRoute'

/** Whether a diary is open beside the page. It has its own composer, so the chat hides its one. */
export function useDiaryPaneOpen(): boolean {
  const { shouldUsePane } = useShouldUsePane()
  const isDiaryOnTop = useDetailPaneStore((pane) => {
    const entry = pane.stack.at(-1)
    return isDetailPaneOpen(pane) && entry?.kind === 'entity' && entry.entity === 'diary'
  })
  return shouldUsePane && isDiaryOnTop
}

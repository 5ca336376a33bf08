import { isDetailPaneOpen, useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useShouldUsePane } from '@/shell/pane/useOpenInPaneOrRoute'

/** Whether a diary is open beside the page. The diary has its own composer, so the one of the chat is hidden. */
export function useDiaryPaneOpen(): boolean {
  const { shouldUsePane } = useShouldUsePane()
  const isDiaryOnTop = useDetailPaneStore((pane) => {
    const entry = pane.stack.at(-1)
    return isDetailPaneOpen(pane) && entry?.kind === 'entity' && entry.entity === 'diary'
  })
  return shouldUsePane && isDiaryOnTop
}

import { useDetailPaneStore } from './detailPaneStore'
import { paneRecordId } from './paneEntry'
import { forgetInHistory } from './paneHistory'

/**
 * Closes deleted records, and deleted or private files, in the detail pane. Going back doesn't open them again. Web pages
 * are identified by their token.
 */
export function closeInPane(ids: readonly string[]): void {
  forgetInHistory(ids)
  const { stack, restoreStack, close } = useDetailPaneStore.getState()
  const left = stack.filter((entry) => !ids.includes(paneRecordId(entry)))
  if (!left.length && stack.length) close()
  else if (left.length < stack.length) restoreStack(left)
}

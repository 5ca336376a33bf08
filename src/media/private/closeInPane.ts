import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'

/** Closes deleted or private files and web pages in the detail pane. Web pages are identified by their token. */
export function closeInPane(ids: readonly string[]): void {
  const isGone = (entry: DetailPaneEntry) =>
    (entry.kind === 'file' && ids.includes(entry.fileId)) || (entry.kind === 'webpage' && ids.includes(entry.pageId))
  const { stack, restoreStack, close } = useDetailPaneStore.getState()
  const left = stack.filter((entry) => !isGone(entry))
  if (!left.length && stack.length) close()
  else if (left.length < stack.length) restoreStack(left)
}

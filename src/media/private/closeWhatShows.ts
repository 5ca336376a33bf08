import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { forgetLastPicture } from '@/shell/launch/lastPicture'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'

/**
 * Neither the pane nor the next start shows files that were made private or deleted. Web pages count by their token. A
 * viewer leaves by itself where this was done; in another tab it is closed here.
 */
export function closeWhatShows({ fileIds }: PrivacyChange, isOtherTab: boolean): void {
  const isGone = (entry: DetailPaneEntry) =>
    (entry.kind === 'file' && fileIds.includes(entry.fileId)) ||
    (entry.kind === 'webpage' && fileIds.includes(entry.pageId))
  const { stack, restoreStack, close } = useDetailPaneStore.getState()
  const left = stack.filter((entry) => !isGone(entry))
  if (!left.length && stack.length) close()
  else if (left.length < stack.length) restoreStack(left)

  const { state, close: closeViewer } = useImageViewerStore.getState()
  const shown = state && (state.metadataList?.[state.index]?.fileId ?? state.fileId)
  if (isOtherTab && shown && fileIds.includes(shown)) closeViewer()
  forgetLastPicture()
}

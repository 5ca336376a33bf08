import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { forgetLastPicture } from '@/shell/launch/lastPicture'
import { closeInPane } from './closeInPane'

/**
 * Neither the pane nor the next start shows files that were made private or deleted. A viewer leaves by itself where
 * this was done; in another tab it is closed here.
 */
export function closeWhatShows({ fileIds }: PrivacyChange, isOtherTab: boolean): void {
  closeInPane(fileIds)
  const { state, close } = useImageViewerStore.getState()
  const shown = state && (state.metadataList?.[state.index]?.fileId ?? state.fileId)
  if (isOtherTab && shown && fileIds.includes(shown)) close()
  forgetLastPicture()
}

import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { deleteHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { closeInPane } from '@/shell/pane/closeInPane'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'

/**
 * Called when files were made private or deleted. Removes them from the detail pane, the audio player and the snapshot
 * of the home page. The picture viewer closes itself in the tab where the user made the change; in other tabs it is
 * closed here.
 */
export function removeFromOpenViews({ fileIds, isDeleted }: PrivacyChange, isOtherTab: boolean): void {
  closeInPane(fileIds)
  const { state, close } = useImageViewerStore.getState()
  const shown = state && (state.metadataList?.[state.index]?.fileId ?? state.fileId)
  if (isOtherTab && shown && fileIds.includes(shown)) close()
  // A track with `resolveUrl` is played from the private space, so it may continue when its file becomes private.
  useAudioPlayerStore.getState().remove(({ id, resolveUrl }) => fileIds.includes(id) && (isDeleted || !resolveUrl))
  deleteHomeSnapshot()
}

import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { deleteHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { closeInPane } from '@/shell/pane/closeInPane'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'

/**
 * Called when files were made private or deleted. Removes them from the detail pane, the audio player and the snapshot
 * of the home page. Other viewers close themselves, with `useOpenFile`.
 */
export function removeFromOpenViews({ fileIds, isDeleted }: PrivacyChange): void {
  closeInPane(fileIds)
  // A track with `resolveUrl` is played from the private space, so it may continue when its file becomes private.
  useAudioPlayerStore.getState().remove(({ id, resolveUrl }) => fileIds.includes(id) && (isDeleted || !resolveUrl))
  deleteHomeSnapshot()
}

import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { forgetLastPicture } from '@/shell/launch/lastPicture'
import { useAudioPlayerStore, type AudioTrack } from '../audio/useAudioPlayerStore'
import { closeInPane } from './closeInPane'

/**
 * Neither the pane, the player nor the next start has files that were made private or deleted. A viewer leaves by itself
 * where this was done; in another tab it is closed here.
 */
export function closeWhatShows({ fileIds, isDeleted }: PrivacyChange, isOtherTab: boolean): void {
  closeInPane(fileIds)
  const { state, close } = useImageViewerStore.getState()
  const shown = state && (state.metadataList?.[state.index]?.fileId ?? state.fileId)
  if (isOtherTab && shown && fileIds.includes(shown)) close()
  // What plays out of the private space is private already.
  takeFromPlayer(({ id, resolveUrl }) => fileIds.includes(id) && (isDeleted || !resolveUrl))
  forgetLastPicture()
}

function takeFromPlayer(isGone: (track: AudioTrack) => boolean | undefined): void {
  const { current, playlist, stop } = useAudioPlayerStore.getState()
  if (current && isGone(current)) return stop()
  const left = playlist.filter((track) => !isGone(track))
  if (left.length < playlist.length)
    useAudioPlayerStore.setState({ playlist: left, playlistIndex: left.findIndex(({ id }) => id === current?.id) })
}

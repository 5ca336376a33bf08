import { useAudioPlayerStore, type AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { VaultMediaService } from '../files/VaultMediaService'

const LIST_SIZE = 100

/** Stops a private recording when the space is locked, even if the player has already loaded it. */
window.addEventListener('vault:locked', () => {
  const { current, stop } = useAudioPlayerStore.getState()
  if (current?.resolveUrl) stop()
})

export async function listPrivateTracks(): Promise<AudioTrack[]> {
  const { files } = await VaultMediaService.listFiles({ page: 1, pageSize: LIST_SIZE, type: 'audio' })
  return files.map(({ id, filename, title, artist, duration, size }) => ({
    id,
    url: '',
    resolveUrl: () => VaultMediaService.addressOf(id),
    filename,
    title: title || undefined,
    artist: artist || undefined,
    duration: duration || undefined,
    size,
  }))
}

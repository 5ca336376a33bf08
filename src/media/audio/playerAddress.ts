import type { AudioTrack } from './useAudioPlayerStore'

interface FilePlayerOptions {
  name?: string
  autoPlay?: boolean
  isPrivate?: boolean
}

/** The URL of the player page for an audio file in the drive. */
export function filePlayerAddress(fileId: string, { name, autoPlay, isPrivate }: FilePlayerOptions = {}): string {
  const query = new URLSearchParams({ fileId })
  if (name) query.set('name', name)
  if (autoPlay) query.set('autoPlay', '1')
  if (isPrivate) query.set('vault', '1')
  return `/audio-player?${query.toString()}`
}

/** The URL of the player page. `id` is the id of a message with sound, or of an audio file. */
export const playerAddress = (id: string): string => `/audio-player?id=${encodeURIComponent(id)}`

/** The URL of the player page for a track of the audio player, which may be in the private space. */
export const trackAddress = ({ id, resolveUrl }: AudioTrack): string =>
  resolveUrl ? filePlayerAddress(id, { isPrivate: true }) : playerAddress(id)

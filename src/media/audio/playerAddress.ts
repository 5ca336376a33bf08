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

/** The URL of the player page for the sound of a message, or for a file that may belong to a message. */
export const playerAddress = (id: string): string => `/audio-player?id=${encodeURIComponent(id)}`

/** The URL of the player page for the track that is in the player. */
export const trackAddress = ({ id, resolveUrl }: AudioTrack): string =>
  resolveUrl ? filePlayerAddress(id, { isPrivate: true }) : playerAddress(id)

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

/** The URL of the player page for the player's current track, or for the sound of a message. */
export const playerAddress = (id: string): string => `/audio-player?id=${encodeURIComponent(id)}`

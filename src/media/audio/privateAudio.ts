import type { AudioTrack } from './useAudioPlayerStore'

/**
 * Lists the recordings of the private space, each with a function that decrypts it. The private space registers
 * `listPrivateTracks` at start-up, because this folder may not import from there.
 */
export let listPrivateTracks = async (): Promise<AudioTrack[]> => []

export function registerPrivateTracks(list: () => Promise<AudioTrack[]>): void {
  listPrivateTracks = list
}

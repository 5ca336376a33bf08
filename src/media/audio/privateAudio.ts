import type { AudioTrack } from './useAudioPlayerStore'

/** The recordings of the private space, each with what decrypts it. They come from above; without it there are none. */
export let listPrivateTracks = async (): Promise<AudioTrack[]> => []

export function registerPrivateTracks(list: () => Promise<AudioTrack[]>): void {
  listPrivateTracks = list
}

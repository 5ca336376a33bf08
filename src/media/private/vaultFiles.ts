import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'

/** An unencrypted file outside the private space. */
export interface PlainFile extends Pick<
  ImageViewerMetadata,
  'size' | 'shotAt' | 'locationName' | 'latitude' | 'longitude' | 'livePhotoVideoUrl'
> {
  id: string
  url?: string
  thumbnailUrl?: string
  filename: string
  mimeType: string
  /** The token of the web page, if the file is one. */
  webPageToken?: string
}

/**
 * What viewers and players need from the private space, which registers this at start-up. Without it, they don't offer
 * these actions.
 */
export interface VaultFiles {
  /** Moves files into the private space and tells the user the result. Resolves with the ids of the moved files. */
  moveIn: (files: readonly PlainFile[]) => Promise<string[]>
  /** Decrypts a file. */
  read: (file: { fileId: string; encVersion: number; url?: string; mimeType?: string }) => Promise<Blob>
  /** Deletes a private file. Rejects with a message for the user, also if the private space is locked. */
  remove: (fileId: string) => Promise<unknown>
  /** Removes the unencrypted copies of these files from this device. */
  followPrivate: (fileIds: readonly string[]) => Promise<unknown>
}

let files: VaultFiles | undefined

export function registerVaultFiles(given: VaultFiles): void {
  files = given
}

export const vaultFiles = (): VaultFiles | undefined => files

/**
 * Removes unencrypted copies from this device when a list from the server shows that files are private: another device
 * may have moved them. A failure needs no handling, because the next list shows them again.
 */
export function followPrivateFiles(fileIds: readonly string[]): void {
  if (fileIds.length) files?.followPrivate(fileIds).catch(() => undefined)
}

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
  /** If the file is a web page: the token in its URL. */
  webPageToken?: string
}

/**
 * The functions of the private space for viewers and players, which can't import them. They are registered in
 * `app/bindings/vault.ts`.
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
 * Removes the unencrypted copies of private files from this device. Call it for each list from the server, because
 * another device may have moved files into the private space. A failure is ignored, because the next call tries again.
 */
export function followPrivateFiles(fileIds: readonly string[]): void {
  if (fileIds.length) files?.followPrivate(fileIds).catch(() => undefined)
}
